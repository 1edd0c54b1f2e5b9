#include "tools/qxExtrudedTools.h"

#include "geometry/contour/qxIsEqual.h"
#include "tools/MillParameters.h"
#include "tools/qxTurningToolHelper.h"

namespace cadcam {

namespace {

enum InsertType : std::uint32_t {
    Triangle,
    Diamond,
    Parallelogram,
    Square,
    Octagon,
    Pentagon,
    Round,
    Hexagon,
    Groove
};

double SelectDefault(const qxTool& tool, double metric, double inch) {
    return tool.GetUnits() == measures::qxMetric ? metric : inch;
}
double GetDefaultCornerRadius(const qxTool& tool) {
    return SelectDefault(tool, 1, 0.039);
}
double GetDefaultWidth(const qxTool& tool) {
    return SelectDefault(tool, 10, 0.39);
}

void RequireHolderFor(InsertType insert, const qxTool& tool) {
    Require(qxTurningToolHelper::GetTurningSolidDefinition(tool).GetInsertType() == insert, 2337);
}

void RequireFormAngle(double angle) {
    Require(angle > GeometricTolerance && angle <= 90 + GeometricTolerance, 2346);
}

// The lengths of a regular insert, then whether the corners fit.
void RequireCornerAndCircle(double cornerRadius, double inscribedCircleDiameter) {
    RequireLength(cornerRadius, 2342);
    RequireLength(inscribedCircleDiameter, 2343);
}
void RequireRoomForCorner(double cornerRadius, double inscribedCircleDiameter) {
    Require(qxTurningToolHelper::IsCornerRadiusValid(cornerRadius, inscribedCircleDiameter), 2344);
}

// Holders of this type reach G and H into the seat of a round or many-sided insert.
constexpr std::uint32_t ClampingHolder = 8;

void ValidateInsertDiameterAgainstHolder(const qxTool& tool, double insertDiameter) {
    const qxTurningSolidDefinition<double> holder = qxTurningToolHelper::GetTurningSolidDefinition(tool);
    if (holder.GetType() != ClampingHolder) return;
    const double limit = insertDiameter / 2 - GeometricTolerance;
    Require(holder.GetParameterG() < limit, 2050);
    Require(holder.GetParameterH() < limit, 2051);
}

template<class Tool> void CheckRegularInsert(InsertType insert, const Tool& tool) {
    RequireHolderFor(insert, tool);
    RequireCornerAndCircle(tool.GetCornerRadius(), tool.GetInscribedCircleDiameter());
    RequireRoomForCorner(tool.GetCornerRadius(), tool.GetInscribedCircleDiameter());
}

template<class Tool> void CheckManySidedInsert(InsertType insert, const Tool& tool) {
    CheckRegularInsert(insert, tool);
    ValidateInsertDiameterAgainstHolder(tool, tool.GetInscribedCircleDiameter());
}

template<class Tool> bool HaveSameCornerAndCircle(const Tool& a, const Tool& b) {
    return a.GetCornerRadius() == b.GetCornerRadius() &&
           a.GetInscribedCircleDiameter() == b.GetInscribedCircleDiameter();
}

} // namespace

// Bases

qxExtrudedTool::qxExtrudedTool(std::int32_t units) : qxTool(units), mArbor(units), mHolder(units) {}

qxExtrudedTool::qxExtrudedTool(const qxHolder& holder, const qxArbor& arbor, std::int32_t units)
    : qxTool(units), mArbor(arbor), mHolder(holder) {}

void qxExtrudedTool::Scale(std::int32_t units, const double& factor) {
    mArbor.SetUnits(units, factor == 1.0);
    mHolder.SetUnits(units, factor == 1.0);
}

bool qxExtrudedTool::IsEqual(const qxExtrudedTool& other) const {
    return HasSameUnits(other) && mArbor == other.mArbor && mHolder == other.mHolder;
}

qxTypedExtrudedTool::qxTypedExtrudedTool(std::int32_t units) : qxTypedExtrudedTool(qxHolder(units), units) {}

qxTypedExtrudedTool::qxTypedExtrudedTool(const qxHolder& holder, std::int32_t units)
    : qxExtrudedTool(holder, qxArbor(units), units), mThickness(SelectDefault(*this, 3, 0.11)) {}

qxTypedExtrudedTool::qxTypedExtrudedTool(const qxHolder& holder, double thickness)
    : qxExtrudedTool(holder, qxArbor(measures::qxMetric), holder.GetUnits()), mThickness(thickness) {
    RunChecks(2325, [=] { RequireLength(thickness, 2338); });
}

void qxTypedExtrudedTool::Scale(std::int32_t units, const double& factor) {
    qxExtrudedTool::Scale(units, factor);
    mThickness *= factor;
    ScaleParameters(factor);
}

bool qxTypedExtrudedTool::IsEqual(const qxTypedExtrudedTool& other) const {
    return qxExtrudedTool::IsEqual(other) && AreClose(mThickness, other.mThickness);
}

template<class T>
qxHolderDefinition<T> CreateDefaultTurningHolder(std::uint32_t insertType, std::int32_t units) {
    return qxHolderDefinition<T>(qxTurningSolidDefinition<T>(units, insertType));
}
template qxHolderDefinition<float> CreateDefaultTurningHolder(std::uint32_t, std::int32_t);
template qxHolderDefinition<double> CreateDefaultTurningHolder(std::uint32_t, std::int32_t);

// Regular inserts

#define QX_REGULAR_INSERT(CLASS, INSERT, FAILURE, CHECK)                                                     \
    CLASS::CLASS(std::int32_t units)                                                                         \
        : qxConcreteTool(CreateDefaultTurningHolder(INSERT, units), units),                                  \
          mCornerRadius(GetDefaultCornerRadius(*this)), mInscribedCircleDiameter(GetDefaultWidth(*this)) {}  \
    CLASS::CLASS(const qxHolder& holder, double thickness, double cornerRadius,                              \
                 double inscribedCircleDiameter)                                                             \
        : qxConcreteTool(holder, thickness), mCornerRadius(cornerRadius),                                    \
          mInscribedCircleDiameter(inscribedCircleDiameter) {                                                \
        RunChecks(FAILURE, [this] { CHECK(INSERT, *this); });                                                \
    }                                                                                                        \
    bool CLASS::operator==(const CLASS& other) const {                                                       \
        return IsEqual(other) && HaveSameCornerAndCircle(*this, other);                                      \
    }                                                                                                        \
    void CLASS::ScaleParameters(double factor) {                                                             \
        mCornerRadius *= factor;                                                                             \
        mInscribedCircleDiameter *= factor;                                                                  \
    }
QX_REGULAR_INSERT(qxTriangleTurningTool, Triangle, 2326, CheckRegularInsert)
QX_REGULAR_INSERT(qxSquareTurningTool, Square, 2329, CheckRegularInsert)
QX_REGULAR_INSERT(qxOctagonalTurningTool, Octagon, 2332, CheckManySidedInsert)
QX_REGULAR_INSERT(qxPentagonalTurningTool, Pentagon, 2330, CheckManySidedInsert)
QX_REGULAR_INSERT(qxHexagonalTurningTool, Hexagon, 2333, CheckManySidedInsert)
#undef QX_REGULAR_INSERT

// Diamond

qxDiamondTurningTool::qxDiamondTurningTool(std::int32_t units)
    : qxConcreteTool(CreateDefaultTurningHolder(Diamond, units), units),
      mCornerRadius(GetDefaultCornerRadius(*this)), mInscribedCircleDiameter(GetDefaultWidth(*this)),
      mFormAngle(55) {}

qxDiamondTurningTool::qxDiamondTurningTool(const qxHolder& holder, double thickness, double cornerRadius,
                                           double inscribedCircleDiameter, double formAngle)
    : qxConcreteTool(holder, thickness), mCornerRadius(cornerRadius),
      mInscribedCircleDiameter(inscribedCircleDiameter), mFormAngle(formAngle) {
    RunChecks(2327, [=, this] {
        RequireHolderFor(Diamond, *this);
        RequireCornerAndCircle(cornerRadius, inscribedCircleDiameter);
        RequireFormAngle(formAngle);
        RequireRoomForCorner(cornerRadius, inscribedCircleDiameter);
    });
}

bool qxDiamondTurningTool::operator==(const qxDiamondTurningTool& other) const {
    return IsEqual(other) && HaveSameCornerAndCircle(*this, other) && mFormAngle == other.mFormAngle;
}

void qxDiamondTurningTool::ScaleParameters(double factor) {
    mCornerRadius *= factor;
    mInscribedCircleDiameter *= factor;
}

// Parallelogram

qxParallelogramTurningTool::qxParallelogramTurningTool(std::int32_t units)
    : qxConcreteTool(CreateDefaultTurningHolder(Parallelogram, units), units),
      mCornerRadius(GetDefaultCornerRadius(*this)), mFormAngle(85), mWidth(GetDefaultWidth(*this)),
      mCuttingEdgeDistance(SelectDefault(*this, 12, 0.47)) {}

qxParallelogramTurningTool::qxParallelogramTurningTool(const qxHolder& holder, double thickness,
                                                       double cornerRadius, double formAngle, double width,
                                                       double cuttingEdgeDistance)
    : qxConcreteTool(holder, thickness), mCornerRadius(cornerRadius), mFormAngle(formAngle), mWidth(width),
      mCuttingEdgeDistance(cuttingEdgeDistance) {
    RunChecks(2328, [=, this] {
        RequireHolderFor(Parallelogram, *this);
        RequireLength(cornerRadius, 2342);
        RequireFormAngle(formAngle);
        RequireLength(width, 2347);
        RequireLength(cuttingEdgeDistance, 2348);
        Require(qxTurningToolHelper::IsCornerRadiusValid(cornerRadius, formAngle, width, cuttingEdgeDistance),
                2278);
    });
}

bool qxParallelogramTurningTool::operator==(const qxParallelogramTurningTool& other) const {
    return IsEqual(other) && mCornerRadius == other.mCornerRadius && mFormAngle == other.mFormAngle &&
           mWidth == other.mWidth && mCuttingEdgeDistance == other.mCuttingEdgeDistance;
}

void qxParallelogramTurningTool::ScaleParameters(double factor) {
    mCornerRadius *= factor;
    mWidth *= factor;
    mCuttingEdgeDistance *= factor;
}

// Round

qxRoundTurningTool::qxRoundTurningTool(std::int32_t units)
    : qxConcreteTool(CreateDefaultTurningHolder(Round, units), units), mDiameter(GetDefaultWidth(*this)) {}

qxRoundTurningTool::qxRoundTurningTool(const qxHolder& holder, double thickness, double diameter)
    : qxConcreteTool(holder, thickness), mDiameter(diameter) {
    RunChecks(2331, [=, this] {
        RequireHolderFor(Round, *this);
        RequireLength(diameter, 2349);
        ValidateInsertDiameterAgainstHolder(*this, diameter);
    });
}

bool qxRoundTurningTool::operator==(const qxRoundTurningTool& other) const {
    return IsEqual(other) && mDiameter == other.mDiameter;
}

void qxRoundTurningTool::ScaleParameters(double factor) {
    mDiameter *= factor;
}

// Groove

namespace {

constexpr std::uint32_t GrooveTypes = 5;

struct GrooveDefaults {
    double a, b, c, d;
};
constexpr GrooveDefaults MetricGrooves[GrooveTypes]{
    {8, 4, 5, 6}, {8, 1, 3, 6}, {7, 2, 5, 6}, {10, 4, 5, 2}, {10, 4, 5, 2}};
constexpr GrooveDefaults InchGrooves[GrooveTypes]{{0.32, 0.16, 0.2, 0.24},
                                                  {0.32, 0.04, 0.12, 0.24},
                                                  {0.28, 0.08, 0.2, 0.24},
                                                  {0.39, 0.16, 0.2, 0.08},
                                                  {0.39, 0.16, 0.2, 0.08}};
constexpr double GrooveAngles[GrooveTypes]{0, 10, 50, 0, 20};

void RequireGrooveWidths(std::uint32_t grooveType, double b, double d) {
    switch (grooveType) {
    case 0:
    case 2:
        return Require(b - GeometricTolerance <= d, 2262);
    case 1:
        return Require(b + GeometricTolerance < d, 2261);
    default:
        return Require(d < b - GeometricTolerance, 2277);
    }
}

} // namespace

qxGrooveTurningTool::qxGrooveTurningTool(std::int32_t units) : qxGrooveTurningTool(0, units) {}

qxGrooveTurningTool::qxGrooveTurningTool(std::uint32_t grooveType, std::int32_t units)
    : qxConcreteTool(CreateDefaultTurningHolder(Groove, units), units), mGrooveType(grooveType),
      mCornerRadius(SelectDefault(*this, 0.5, 0.02)) {
    Require(grooveType < GrooveTypes, 2276);
    const GrooveDefaults& defaults = (units == measures::qxMetric ? MetricGrooves : InchGrooves)[grooveType];
    mA = defaults.a;
    mB = defaults.b;
    mC = defaults.c;
    mD = defaults.d;
    mE = GrooveAngles[grooveType];
}

qxGrooveTurningTool::qxGrooveTurningTool(const qxHolder& holder, double thickness, std::uint32_t grooveType,
                                         double cornerRadius, double a, double b, double c, double d,
                                         double angleE)
    : qxConcreteTool(holder, thickness), mGrooveType(grooveType), mCornerRadius(cornerRadius), mA(a), mB(b),
      mC(c), mD(d), mE(angleE) {
    RunChecks(2334, [=, this] {
        RequireHolderFor(Groove, *this);
        Require(grooveType < GrooveTypes, 2276);
        RequireLength(cornerRadius, 2342);
        for (const double length : {a, b, c, d}) RequireLength(length, 2260);
        Require(angleE >= -GeometricTolerance && angleE < 90 - GeometricTolerance, 2061);
        Require(c + GeometricTolerance < a, 2063);
        RequireGrooveWidths(grooveType, b, d);
        Require(qxTurningToolHelper::IsCornerRadiusValid(cornerRadius, grooveType, a, b, c, d, angleE), 2278);
    });
}

bool qxGrooveTurningTool::operator==(const qxGrooveTurningTool& other) const {
    return IsEqual(other) && mGrooveType == other.mGrooveType && mCornerRadius == other.mCornerRadius &&
           mA == other.mA && mB == other.mB && mC == other.mC && mD == other.mD && mE == other.mE;
}

void qxGrooveTurningTool::ScaleParameters(double factor) {
    for (double* length : {&mCornerRadius, &mA, &mB, &mC, &mD}) *length *= factor;
}

// Free outline

qxContourTurningTool::qxContourTurningTool(std::int32_t units)
    : qxConcreteTool(qxHolder(qxContourTurningSolidDefinition<double>(units)), units) {}

qxContourTurningTool::qxContourTurningTool(const qxHolder& holder, const qx2dContour<double>& contour,
                                           double thickness)
    : qxConcreteTool(holder, thickness), mContour(contour) {}

bool qxContourTurningTool::operator==(const qxContourTurningTool& other) const {
    return IsEqual(other) && qxIsEqual::AreEqual<double>(GetContour(), other.GetContour(), false);
}

void qxContourTurningTool::ScaleParameters(double factor) {
    mContour.Scale(factor);
}

// Generic

qxGenericExtrudedTool::qxGenericExtrudedTool()
    : qxConcreteTool(measures::qxMetric), mCuttingPart(measures::qxMetric) {}

qxGenericExtrudedTool::qxGenericExtrudedTool(const qxCuttingPartDefinition<double>& cuttingPart,
                                             const qxHolder& holder, std::int32_t units)
    : qxConcreteTool(holder, qxArbor(measures::qxMetric), units), mCuttingPart(cuttingPart) {}

bool qxGenericExtrudedTool::operator==(const qxGenericExtrudedTool& other) const {
    return IsEqual(other) && mCuttingPart == other.mCuttingPart;
}

void qxGenericExtrudedTool::Scale(std::int32_t units, const double& factor) {
    qxExtrudedTool::Scale(units, factor);
    mCuttingPart.SetUnits(units, factor == 1.0);
}

qx3dBoundingBox<double> qxGenericExtrudedTool::GetBoundingBox(qxToolPartFlags parts) const {
    qx3dBoundingBox<double> box;
    if (parts & qxCuttingPartFlag) box.Add(mCuttingPart.GetSolidDefinition()->GetBoundingBox());
    if (parts & qxHolderFlag) box.Add(GetHolder().GetSolidDefinition()->GetBoundingBox());
    return box;
}

namespace {

const qxExtrudedSolidDefinition<double>* FindExtrudedSolid(const qxToolPartDefinition<double>& part) {
    return dynamic_cast<const qxExtrudedSolidDefinition<double>*>(part.GetSolidDefinition().Get());
}

double GetProfileHeight(const qxExtrudedSolidDefinition<double>& solid) {
    qx2dBoundingBox<double> outline;
    for (const auto& contour : solid.GetProfile().contours) outline.Add(contour.GetBoundingBox());
    return outline.GetSize().y;
}

} // namespace

// Only extruded solids have one.
double qxGenericExtrudedTool::GetToolHeightWithArbor() const {
    const qx3dBoundingBox<double> holderBox = GetHolder().GetSolidDefinition()->GetBoundingBox();
    if (!holderBox.IsInitialized()) {
        const auto* insert = FindExtrudedSolid(mCuttingPart);
        return insert ? GetProfileHeight(*insert) : 0;
    }
    const auto* holder = FindExtrudedSolid(GetHolder());
    if (!holder) return 0;
    const double direction = holder->GetExtrusionDirection().GetPoint().z;
    const qxTPoint3d<double> size = holderBox.GetSize();
    return size.z - size.y * ((direction > 0) - (direction < 0));
}

} // namespace cadcam
