/*
 * Prepares a SOLID scene with two objects and a response table, so that a later test can tell
 * whether they intersect. The constructor does all the registration, and afterwards only the
 * matrices change between tests.
 */
#include "collision/distance/qxSolidCollisionDeterminator.h"

#include "collision/solid/Factories.h"

namespace solid {

qxSolidCollisionDeterminator::qxSolidCollisionDeterminator(const Object& first, const Object& second)
    : mFirst(&first), mSecond(&second), mFirstSolid(CreateSolidObject(first)),
      mSecondSolid(CreateSolidObject(second)), mResponses(DT_CreateRespTable()) {
    mScene.AddObject(mFirstSolid);
    mScene.AddObject(mSecondSolid);
    // Each object gets a response class of its own, so the response below is tied to this pair.
    DT_RespTable* responses = mResponses.get();
    const std::uint32_t firstClass = DT_GenResponseClass(responses),
                        secondClass = DT_GenResponseClass(responses);
    DT_SetResponseClass(responses, mFirstSolid->GetObjectHandle(), firstClass);
    DT_SetResponseClass(responses, mSecondSolid->GetObjectHandle(), secondClass);
    // A nonzero result tells the kernel to stop at the first contact, which is enough for a yes or
    // no answer.
    const auto endTest = [](void*, void*, void*, const DT_ContactData*) { return 1; };
    DT_AddPairResponse(responses, firstClass, secondClass, endTest, DT_INTERSECT_RESPONSE, this);
}

void qxSolidCollisionDeterminator::SetMatrix(qxSolidObject& object, const Matrix4d& matrix) {
    // The kernel takes its matrix as 16 plain doubles, so the library's own type is converted
    // first.
    double kernelMatrix[16];
    ToKernelMatrix(matrix, kernelMatrix);
    DT_SetMatrixd(object.GetObjectHandle(), kernelMatrix);
}

misc::qxAutoPointer<cadcam::qx3dICollisionDeterminator<double>>
CreateCollisionDeterminator(const cadcam::qx3dObject<double>& first,
                            const cadcam::qx3dObject<double>& second) {
    return misc::MakeAuto<qxSolidCollisionDeterminator>(first, second);
}

} // namespace solid
