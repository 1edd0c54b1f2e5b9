#pragma once
#include "qxVemoCollisionChecker/src/qxDynamicCollisionChecker.h"
#include "qxVemoCollisionChecker/src/qxStaticCollisionChecker.h"

// Changes a checker according to its kind.
class qxCollisionCheckerSetterVisitor {
public:
    virtual ~qxCollisionCheckerSetterVisitor() = default;
    virtual void Visit(qxDynamicCollisionChecker&) = 0;
    virtual void Visit(qxStaticCollisionChecker&) = 0;
    virtual void Visit(qxCollisionChecker&); // throws: a checker of another kind
};

// Checks the first object at places in the second one's frame.
class qxInterpolationChecker : public qxCollisionCheckerSetterVisitor {
public:
    using Matrix = qxMatrix<float, 4, 4>;

    explicit qxInterpolationChecker(std::vector<Matrix> placements) : mPlacements(std::move(placements)) {}
    using qxCollisionCheckerSetterVisitor::Visit;
    void Visit(qxDynamicCollisionChecker&) override; // throws
    void Visit(qxStaticCollisionChecker& checker) override {
        mResult = checker.InterpolatedCheck(mPlacements);
    }
    const qxCollisionChecker::EventPtr& GetResult() const { return mResult; }

private:
    std::vector<Matrix> mPlacements;
    qxCollisionChecker::EventPtr mResult;
};

// Gives checkers the objects and settings of another one.
class qxSolidCollisionCheckerUpdater : public qxCollisionCheckerSetterVisitor {
public:
    explicit qxSolidCollisionCheckerUpdater(const qxStaticCollisionChecker& model) : mTemplate(model) {}
    using qxCollisionCheckerSetterVisitor::Visit;
    void Visit(qxDynamicCollisionChecker& checker) override {
        checker.SetDecoratedChecker(
            qxAutoPointer<qxCollisionChecker>(new qxStaticCollisionChecker(mTemplate)));
    }
    void Visit(qxStaticCollisionChecker& checker) override { checker = mTemplate; }

private:
    qxStaticCollisionChecker mTemplate;
};

// Tells checkers of moves that one of the two objects has made. Without a tool it was the obstacle. The
// arguments have to outlive it; without a start, the object comes from where it was.
class qxTransformCollisionCheckerUpdater : public qxCollisionCheckerSetterVisitor {
public:
    using ToolPtr = qxDynamicCollisionChecker::ToolPtr;
    using Matrix = qxMatrix<float, 4, 4>;

    qxTransformCollisionCheckerUpdater(const ToolPtr& tool, const Matrix* start, const Matrix& placement,
                                       bool isNewTool)
        : mTool(tool), mStart(start), mPlacement(placement), mIsNewTool(isNewTool) {}
    using qxCollisionCheckerSetterVisitor::Visit;
    void Visit(qxDynamicCollisionChecker&) override;
    void Visit(qxStaticCollisionChecker&) override {} // reads the objects' places

private:
    const ToolPtr& mTool;
    const Matrix* mStart;
    const Matrix& mPlacement;
    bool mIsNewTool;
};
