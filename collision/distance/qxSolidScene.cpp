/*
 * Keeps a kernel scene and a list of its objects in step, so that the objects live while the scene
 * refers to them.
 */
#include "collision/distance/qxSolidScene.h"

#include <algorithm>

namespace solid {

void qxSolidScene::AddObject(const SolidObjectPtr& object) {
    // Builds the object if needed, before the list changes.
    DT_Object* kernelObject = object->GetObjectHandle();
    mObjects.push_back(object);
    DT_AddObject(mScene, kernelObject);
}

void qxSolidScene::RemoveObject(const SolidObjectPtr& object) {
    DT_RemoveObject(mScene, object->GetObjectHandle());
    const auto entry = std::find(mObjects.begin(), mObjects.end(), object);
    if (entry != mObjects.end()) mObjects.erase(entry);
}

void qxSolidScene::CreateScene() {
    DT_Scene* fresh = DT_CreateScene();
    DestroyScene();
    mScene = fresh;
}

void qxSolidScene::DestroyScene() {
    // The objects leave the scene while the list still holds them.
    for (const SolidObjectPtr& object : mObjects) DT_RemoveObject(mScene, object->GetObjectHandle());
    mObjects.clear();
    DT_DestroyScene(mScene);
}

} // namespace solid
