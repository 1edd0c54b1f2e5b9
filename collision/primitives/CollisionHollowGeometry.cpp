/*
 * Tests a cone or cylinder with a bore for contact with triangles. The outer solid and the bore
 * become two solver profiles that make up one tool, which is built on demand and kept until a
 * caller asks for a changeable part. A moving check goes through the outer solid's steps and asks
 * the solver for the hollow intervals of a step. A check at rest tests the outer solid first and
 * then drops the contact if the triangle lies in the bore.
 */
#include "collision/primitives/CollisionHollowGeometry.h"

#include "collision/contact/Dreieck.h"
#include "collision/contact/HohlWerkzeug.h"
#include "collision/contact/Konus.h"
#include "collision/primitives/MoveSteps.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/qxCollBelcot.h"

namespace cc {

namespace {

// The kind of copy follows from the dynamic type. Anything but a cone or a cylinder throws here,
// before the constructor looks at the interior.
std::unique_ptr<qxCollSolid> CopyOuter(const qxCollPrimitiveGeo& outer) {
    if (const auto* cone = dynamic_cast<const qxCollCone*>(&outer))
        return std::make_unique<qxCollConeBelcot>(*cone);
    if (const auto* cylinder = dynamic_cast<const qxCollCylinder*>(&outer))
        return std::make_unique<qxCollCylinderBelcot>(*cylinder);
    throw CollCoreException(0, "Incorrect geometry used as hollow geometry");
}

// A bore is as high as its solid. Callers compute both heights, and the solver wants them to be equal.
class BoreShape : private CollisionInteriorGeometryConstVisitor {
public:
    static SolverShape Make(const CollisionInteriorGeometry& bore, double solidHeight) {
        BoreShape shape(solidHeight);
        bore.Accept(shape);
        return SolverShape(std::move(shape.mProfile));
    }

private:
    explicit BoreShape(double solidHeight) : mSolidHeight(solidHeight) {}

    void Visit(const CollisionInteriorCone& bore) override {
        mProfile = MakeConeProfile(Adjusted(bore.height), bore.bottomRadius, bore.topRadius, 0);
    }
    void Visit(const CollisionInteriorCylinder& bore) override {
        mProfile = MakeCylinderProfile(Adjusted(bore.height), bore.radius, 0);
    }
    double Adjusted(double height) const {
        // Heights of 50 and 50.0000000005 become exactly equal. A larger difference is kept and
        // reaches the solver.
        return std::abs(height - mSolidHeight) <= 1e-9 ? mSolidHeight : height;
    }

    double mSolidHeight;
    SolverShape::Profile mProfile;
};

} // namespace

// The order of the members matters: the bore takes its height from the finished outer profile, and
// the tool needs both profiles. An outer profile that isn't a Konus makes the cast throw.
struct CollisionHollowGeometry::HollowTool {
    SolverShape outer, bore;
    prof::HohlWerkzeug tool;

    HollowTool(SolverShape outerShape, const CollisionInteriorGeometry& interior)
        : outer(std::move(outerShape)),
          bore(BoreShape::Make(interior, dynamic_cast<const prof::Konus&>(outer.GetProfile()).h)),
          tool(outer.GetProfile(), bore.GetProfile()) {}
};

CollisionHollowGeometry::CollisionHollowGeometry(const qxCollPrimitiveGeo& outer,
                                                 std::unique_ptr<CollisionInteriorGeometry> interior)
    : mOuter(CopyOuter(outer)), mInterior(std::move(interior)) {
    if (!mInterior) misc::ThrowNullPointer();
    GetHollowTool(); // refuses a bore that doesn't fit
}

// The hollow tool isn't copied. The copy builds one from its own solids when it is first needed.
CollisionHollowGeometry::CollisionHollowGeometry(const CollisionHollowGeometry& other)
    : qxCollPrimitiveGeo(other), mOuter(CopyOuter(*other.mOuter)), mInterior(other.mInterior->Clone()) {}

CollisionHollowGeometry::~CollisionHollowGeometry() = default;

std::unique_ptr<qxCollPrimitiveGeo> CollisionHollowGeometry::Clone() const {
    return std::make_unique<CollisionHollowGeometry>(*this);
}

qxCollPrimitiveGeo& CollisionHollowGeometry::GetOuter() {
    // The caller can change the solid through the reference, so the tool with the old measures has
    // to go. Ask again for later changes: those made through a reference kept across a check don't
    // reach the tool built by that check.
    mHollowTool.reset();
    return *mOuter;
}

CollisionInteriorGeometry& CollisionHollowGeometry::GetInterior() {
    mHollowTool.reset();
    return *mInterior;
}

const CollisionHollowGeometry::HollowTool& CollisionHollowGeometry::GetHollowTool() {
    if (!mHollowTool) mHollowTool = std::make_unique<HollowTool>(mOuter->MakeShape(), *mInterior);
    return *mHollowTool;
}

qxCheckRes CollisionHollowGeometry::CheckPoint(const Point&) {
    throw misc::qxException(0, "Not implemented yet");
}

qxCheckRes CollisionHollowGeometry::CheckLine(const Point&, const Point&) {
    throw misc::qxException(0, "Not implemented yet");
}

qxCheckRes CollisionHollowGeometry::CheckTriangle(const collTri& triangle) {
    const prof::HohlWerkzeug& tool = GetHollowTool().tool;
    const auto makeSimplex = [&] {
        return prof::Dreieck(ToVec3(triangle[0]), ToVec3(triangle[1]), ToVec3(triangle[2]));
    };
    if (IsMoving()) {
        return mOuter->GetSteps().Check(triangle, [&](const MoveStep& step) -> qxCheckRes {
            constexpr int most = 5; // intervals that are told apart
            double entries[most], exits[most];
            prof::Dreieck simplex = makeSimplex();
            const int count = std::abs(
                simplex.HollowIntervals(tool.Outer(), tool.Inner(), step.motion, most, entries, exits, 0, 1));
            if (count == 0) return {};
            // Gaps are bridged: intervals from 0.1 to 0.2 and from 0.6 to 0.9 give one contact
            // from 0.1 to 0.9. Both values are in the step's parameter, and Check converts them to
            // that of the move.
            return {true, entries[0], exits[count - 1], {}};
        });
    }

    const qxCheckRes ofOuter = mOuter->TestTriangle(triangle);
    // A bore only takes material away, so a miss of the outer solid is final. An exception in that
    // answer is passed on with it.
    if (!ofOuter.collides) return ofOuter;
    const qxCollFrame& frame = GetPosition();
    const prof::Vec3 bottom = ToVec3(frame.origin + mOuter->GetShapeZ() * frame.axis),
                     axis = ToVec3(frame.axis);
    prof::Dreieck simplex = makeSimplex();
    // A motion with equal ends stands still, so the parameter 0 stands for the present place. With
    // any answer but 1 the contact of the outer solid remains.
    const bool isInBore = simplex.PartSide(tool.Inner(), prof::Bewegung(bottom, axis, bottom, axis), 0) == 1;
    return isInBore ? qxCheckRes() : ofOuter;
}

} // namespace cc
