#pragma once
#include "collision/distance/qxSolidObject.h"

namespace solid {

// A kernel scene. It shares the objects in it, as the kernel would follow their moves after their end.
class qxSolidScene {
public:
    qxSolidScene() : mScene(DT_CreateScene()) {}
    qxSolidScene(const qxSolidScene&) = delete;
    ~qxSolidScene() { DestroyScene(); }

    void AddObject(const SolidObjectPtr&);
    void RemoveObject(const SolidObjectPtr&);
    DT_Scene* GetSceneHandle() const { return mScene; }
    void CreateScene(); // a new one without objects

private:
    void DestroyScene();

    DT_Scene* mScene;
    std::list<SolidObjectPtr> mObjects;
};

} // namespace solid
