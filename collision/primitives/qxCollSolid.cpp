/*
 * Checks a solid of revolution against points and triangles, at a placement or along a move. A
 * standing solid is tested by TouchesAtPlacement, which by default asks the contact solver; a
 * moving one is tested over the steps of its move. The solver's shape, placement and steps are
 * made when first needed and kept in mSolver. The setters mark as stale only what depends on them,
 * and an assignment drops the whole solver.
 */
#include "collision/primitives/qxCollSolid.h"

#include "collision/contact/Dreieck.h"
#include "collision/contact/Punkt.h"
#include "collision/primitives/MoveSteps.h"
#include "collision/primitives/SolverShape.h"

#include <optional>

namespace cc {

namespace {

prof::Dreieck ToSimplex(const collTri& triangle) {
    return {ToVec3(triangle[0]), ToVec3(triangle[1]), ToVec3(triangle[2])};
}
prof::Punkt ToSimplex(const qxCollFrame::Point& point) {
    return prof::Punkt(ToVec3(point));
}

template<class Obstacle>
qxCheckRes AskAlongSteps(const MoveSteps& steps, const SolverShape& shape, const Obstacle& obstacle) {
    // Converted at the first step that asks for it and then shared by the later ones; an obstacle
    // that no step comes near costs no conversion.
    std::optional<decltype(ToSimplex(obstacle))> simplex; // for as many steps as come near
    return steps.Check(obstacle, [&](const MoveStep& step) {
        if (!simplex) simplex.emplace(ToSimplex(obstacle));
        return shape.FindContact(step.motion, *simplex);
    });
}

// For axes of length 1, 1 - cosine * cosine is the squared sine of the turn. Opposite axes would
// pass as well, but qxCollFramePair refuses them. Both the shift and the turn must be tiny.
bool IsNegligible(const qxCollFramePair& move, const qxToleranceValues& accuracies) {
    constexpr double smallestTurn = 1e-6; // radians
    const double shortest = accuracies.GetLengthAccuracyAtLevel(2);
    const double cosine = Dot(move.start.axis, move.end.axis);
    return SquaredDistance(move.start.origin, move.end.origin) < shortest * shortest &&
           1 - cosine * cosine < smallestTurn * smallestTurn;
}

} // namespace

// The flags tell whether the placement and the steps match the solid's current position and
// movement. The shape needs no flag, as it depends on neither.
struct qxCollSolid::Solver {
    std::optional<SolverShape> shape;
    // Where the solid stands, in the two forms that the solver takes.
    prof::Tippunkt placement;
    prof::Bewegung still;
    bool isPlaced = false;
    MoveSteps steps;
    bool hasSteps = false;
};

qxCollSolid::qxCollSolid(double bottomZ, const qxTolerance& tolerance)
    : mBottomZ(bottomZ), mTolerance(tolerance), mToleranceValues(tolerance) {}
qxCollSolid::~qxCollSolid() = default;

// The solver isn't copied; the new solid makes its own on demand.
qxCollSolid::qxCollSolid(const qxCollSolid& other)
    : qxCollPrimitiveGeo(other), mBottomZ(other.mBottomZ), mTolerance(other.mTolerance),
      mToleranceValues(other.mToleranceValues), mMovement(other.mMovement), mPosition(other.mPosition),
      mIsMoving(other.mIsMoving) {}

qxCollSolid& qxCollSolid::operator=(const qxCollSolid& other) {
    mBottomZ = other.mBottomZ;
    mTolerance = other.mTolerance;
    mToleranceValues = other.mToleranceValues;
    mMovement = other.mMovement;
    mPosition = other.mPosition;
    mIsMoving = other.mIsMoving;
    // The kept shape was made from the old dimensions and would be wrong for the new ones.
    mSolver.reset();
    return *this;
}

qxCollSolid::Solver& qxCollSolid::GetSolver() {
    if (!mSolver) mSolver = std::make_unique<Solver>();
    return *mSolver;
}

const SolverShape& qxCollSolid::GetShape() {
    Solver& solver = GetSolver();
    // MakeShape needs the dimensions held by the concrete solid, so it is called here on first use
    // and not in the base constructor.
    if (!solver.shape) solver.shape.emplace(MakeShape());
    return *solver.shape;
}

void qxCollSolid::SetPosition(const qxCollFrame& frame) {
    mPosition = frame;
    mIsMoving = false;
    // The steps stay valid, since they belong to mMovement, which doesn't change here.
    if (mSolver) mSolver->isPlaced = false;
}

void qxCollSolid::SetMovement(const qxCollFramePair& move) {
    // Such a move is handled as standing still at its start, and mMovement keeps its former value.
    if (IsNegligible(move, mToleranceValues)) return SetPosition(move.start);
    mMovement = move;
    mIsMoving = true;
    if (mSolver) mSolver->hasSteps = false;
}

// Measured from the frame's origin, not from the solid's middle. With the ends at -3 and 12 and a
// widest radius of 5, it is hypot(12, 5) = 13.
double qxCollSolid::GetBoundingRadius() const {
    return std::hypot(std::max(std::abs(GetBottomZ()), std::abs(GetTopZ())), GetWidestRadius());
}

const MoveSteps& qxCollSolid::GetSteps() {
    static const MoveSteps none;
    if (!mIsMoving) return none;
    // Called for its side effect: it creates the solver and fills the steps if they are stale.
    NeedsSubSteps(0);
    return mSolver->steps;
}

bool qxCollSolid::NeedsSubSteps(int minCount) {
    if (!mIsMoving) return false;
    Solver& solver = GetSolver();
    // A minimum of 1 or more computes the steps anew even if they are current, as those may have
    // been made with a smaller minimum.
    if (!solver.hasSteps || minCount >= 1) {
        // Cleared first, so that an exception from Set doesn't leave half-made steps marked as
        // valid.
        solver.hasSteps = false;
        solver.steps.Set(mMovement, {GetShapeZ(), GetBottomZ(), GetTopZ(), GetWidestRadius()},
                         mTolerance.GetValue() / 4, minCount);
        solver.hasSteps = true;
    }
    return !solver.steps.GetParts().empty();
}

const qxDynamicPosVector& qxCollSolid::GetPositions() {
    return GetSteps().GetParts();
}

qxCheckRes qxCollSolid::CheckPoint(const Point& point) {
    if (mIsMoving) return CheckAlongMove(point);
    return TouchesAtPlacement(point) ? qxCheckRes{true, 0, 1, {}} : qxCheckRes();
}

qxCheckRes qxCollSolid::CheckLine(const Point&, const Point&) {
    throw misc::qxException(0, misc::qxstring("Check for ") + GetKindName() +
                                   " with a line not implemented yet");
}

qxCheckRes qxCollSolid::CheckTriangle(const collTri& triangle) {
    if (mIsMoving) return CheckAlongMove(triangle);
    // The cheap test comes first and spares the solver the triangles that are clearly too far
    // away.
    return !IsOutOfReach(triangle) && TouchesAtPlacement(triangle) ? qxCheckRes{true, 0, 1, {}}
                                                                   : qxCheckRes();
}

// At the placement: beyond one end, or too far from the axis.
bool qxCollSolid::IsOutOfReach(const collTri& triangle) const {
    constexpr double rounding = 1e-12;
    const Point bottom = GetBottomCenter(), &axis = mPosition.axis;
    // With a bounding sphere of radius 2 and a widest radius of 5, a triangle whose sphere centre
    // is more than 7 from the axis can't touch. The rounding keeps borderline cases for the exact
    // test.
    const double reach = triangle.sphereRadius + GetWidestRadius() + rounding;
    if (Cross(Point(triangle.sphereCenter) - bottom, axis).Length2() > reach * reach) return true;
    const double a = Dot(triangle[0] - bottom, axis), b = Dot(triangle[1] - bottom, axis),
                 c = Dot(triangle[2] - bottom, axis);
    return std::max({a, b, c}) < -rounding || std::min({a, b, c}) > GetTopZ() - GetBottomZ() + rounding;
}

bool qxCollSolid::TouchesPlaced(prof::Simplex& obstacle) {
    const SolverShape& shape = GetShape();
    Solver& solver = GetSolver();
    // Kept between calls, so that many triangles can be tested at one placement without converting
    // it again.
    if (!solver.isPlaced) {
        const prof::Vec3 axis = ToVec3(mPosition.axis),
                         point = ToVec3(mPosition.origin + GetShapeZ() * mPosition.axis);
        solver.placement = prof::Tippunkt(point, axis);
        // A motion with the same start and end, for the part of the solver that expects one.
        solver.still = prof::Bewegung(point, axis, point, axis);
        solver.isPlaced = true;
    }
    return shape.Touches(solver.placement, solver.still, obstacle);
}

bool qxCollSolid::TouchesAtPlacement(const Point& point) {
    prof::Punkt simplex = ToSimplex(point);
    return TouchesPlaced(simplex);
}

bool qxCollSolid::TouchesAtPlacement(const collTri& triangle) {
    prof::Dreieck simplex = ToSimplex(triangle);
    return TouchesPlaced(simplex);
}

qxCheckRes qxCollSolid::CheckAlongMove(const Point& point) {
    return AskAlongSteps(GetSteps(), GetShape(), point);
}

qxCheckRes qxCollSolid::CheckAlongMove(const collTri& triangle) {
    return AskAlongSteps(GetSteps(), GetShape(), triangle);
}

} // namespace cc
