/*
 * Answers whether two objects intersect by keeping a kernel object for each, a scene that holds
 * both and a response table. Setting a matrix moves only the kernel object, and the next
 * IsColliding tests the new placement.
 */
#pragma once
#include "collision/distance/DistCalc.h"
#include "collision/distance/qxSolidScene.h"

namespace solid {

class qxSolidCollisionDeterminator : public cadcam::qx3dICollisionDeterminator<double> {
public:
    using Object = cadcam::qx3dObject<double>;

    qxSolidCollisionDeterminator(const Object& first, const Object& second);

    const Object& GetFirstObject() const override { return *mFirst; }
    const Object& GetSecondObject() const override { return *mSecond; }
    void SetFirstMatrix(const Matrix4d& matrix) override { SetMatrix(*mFirstSolid, matrix); }
    void SetSecondMatrix(const Matrix4d& matrix) override { SetMatrix(*mSecondSolid, matrix); }
    bool IsColliding() override { return DT_Test(mScene.GetSceneHandle(), mResponses.get()) != 0; }

private:
    static void SetMatrix(qxSolidObject&, const Matrix4d&);

    // Not owned: the caller has to keep both inputs alive.
    const Object *mFirst, *mSecond;
    // Declared before the scene and the table because members are destroyed in reverse order, so
    // these pointers are released last.
    SolidObjectPtr mFirstSolid, mSecondSolid;
    qxSolidScene mScene;
    struct TableDeleter {
        void operator()(DT_RespTable* table) const { DT_DestroyRespTable(table); }
    };
    std::unique_ptr<DT_RespTable, TableDeleter> mResponses;
};

} // namespace solid
