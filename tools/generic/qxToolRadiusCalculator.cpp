/*
 * Answers questions about the radii of a tool: that of its flat bottom, that of its corner, that
 * at a given height, and the largest of holder and arbor. The first three go through Ask, which
 * sends a fresh visitor to the tool and reads the radius it leaves behind. The visitors start from
 * 0, so a type that is accepted without setting a value has the radius 0. The height visitor
 * builds on GetFlatRadius.
 */
#include "tools/generic/qxToolRadiusCalculator.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/qxEachTool.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolTypeQuery.h"

namespace cadcam {

namespace {

template<class Tool, class... Tools>
concept OneOf = (std::is_same_v<Tool, Tools> || ...);

[[noreturn]] void Fail(const char* text) {
    throw misc::qxException(0, std::string("cadcam::qxToolRadiusCalculator::") + text);
}

class qxFlatRadiusCalcVisitor : public qxEachTool<qxFlatRadiusCalcVisitor> {
public:
    double GetRadius() const { return mRadius; }

    // The types listed in the last condition keep the radius of 0, and a type in none of the lists
    // ends in Default, which throws. A bull mill of diameter 10 with a corner radius of 1 gives 5
    // - 1 = 4.
    template<class Tool> void Handle(const Tool& tool) {
        if constexpr (OneOf<Tool, qxEndMill, qxSlotMill>)
            mRadius = tool.GetDiameter() / 2;
        else if constexpr (OneOf<Tool, qxBullMill, qxBoreBar, qxBarrelMill, qxBarrelTaperMill,
                                 qxBarrelTangentMill, qxBarrelBarrSecMill>)
            mRadius = tool.GetDiameter() / 2 - tool.GetCornerRadius();
        else if constexpr (OneOf<Tool, qxTaperMill, qxDoveMill>)
            SetByCorner(tool, tool.GetCornerRadius());
        else if constexpr (!OneOf<Tool, qxSpherMill, qxLolMill, qxConvexTipMill, qxBarrelLensMill,
                                  qxBarrelDProfMill, qxDrill, qxSpotDrill, qxCtrDrill>)
            Default(tool);
    }
    void Handle(const qxChamferMill& tool) {
        // The corner arc joins the bottom to a side that rises at 90 - taper degrees, and it
        // touches the bottom this far inside the sharp corner. For a taper of 45 and a radius of 1
        // that is tan 22.5 = 0.41, so a diameter of 10 gives 4.59.
        SetByCorner(tool, mathdef::Tan(ToRadians((90 - tool.GetTaperAngle()) / 2)) * tool.GetCornerRadius());
    }
    void Handle(const qxBarrelAdvancedMill& tool) {
        const double corner = tool.GetCornerRadius(), center = tool.GetProfileRadialPosition();
        if (tool.GetCornerRadiusType() == qxNoCornerRadius) {
            mRadius = tool.GetReferenceDiameter() / 2;
        } else if (tool.GetCornerRadiusType() == qxGivenCornerRadius) {
            // The corner arc touches the profile arc from inside, so their centres are the
            // difference of the radii apart, and the corner's centre is at the height of its own
            // radius. Pythagoras gives the radial distance: a profile radius of 52, a corner of 2,
            // an axial position of 32 and a radial one of -35 give -35 + sqrt(50 * 50 - 30 * 30) =
            // 5. The maximum keeps the root real.
            mRadius = center + std::sqrt(std::max(0.0, Squared(tool.GetProfileRadius() - corner) -
                                                           Squared(tool.GetProfileAxialPosition() - corner)));
            if (mRadius < -GeometricTolerance)
                Fail("qxFlatRadiusCalcVisitor::Visit: Incorrect BarellAdvanced tool, negative flat radius");
        } else {
            mRadius = std::max(0.0, center);
        }
    }
    void Handle(const qxGrooveTurningTool& tool) {
        const std::uint32_t type = tool.GetGrooveType();
        // Other groove types keep the radius of 0.
        if (type == 1) mRadius = tool.GetParameterB() / 2;
        if (type == 0 || type == 3) mRadius = tool.GetParameterB() / 2 - tool.GetCornerRadius();
    }
    void Default(const qxTool&) override {
        Fail("qxFlatRadiusCalcVisitor::Default: qxFlatRadiusCalcVisitor: improper tool!");
    }

private:
    // What a given corner takes away; a full one takes all.
    template<class Tool> void SetByCorner(const Tool& tool, double reduction) {
        if (tool.GetCornerRadiusType() == qxNoCornerRadius) mRadius = tool.GetDiameter() / 2;
        if (tool.GetCornerRadiusType() == qxGivenCornerRadius) mRadius = tool.GetDiameter() / 2 - reduction;
    }

    double mRadius = 0;
};

class qxToolCornerRadiusVisitor : public qxEachTool<qxToolCornerRadiusVisitor> {
public:
    double GetRadius() const { return mRadius; }

    template<class Tool> void Handle(const Tool& tool) {
        // Decided at compile time for each type: having GetCornerRadius is enough, save for the
        // two excluded types, which go on to Default.
        if constexpr (requires { tool.GetCornerRadius(); } &&
                      !OneOf<Tool, qxBarrelBarrSecMill, qxBarrelDProfMill>)
            mRadius = tool.GetCornerRadius();
        else if constexpr (!OneOf<Tool, qxEndMill, qxGenericRevolvedTool>)
            Default(tool);
    }
    void Handle(const qxRoundTurningTool& tool) { mRadius = tool.GetDiameter() / 2; }
    void Handle(const qxSlotMill& tool) { mRadius = tool.GetLowerCornerRadius(); }
    void Handle(const qxLolMill& tool) { mRadius = tool.GetBallRadius(); }
    // The origin is the centre of the cutting corner. A full circle has no corner.
    void Handle(const qxContourTurningTool& tool) {
        const qx2dContour<double>& insert = tool.GetContour();
        const qxTPoint2d<double> center(0, 0);
        if (GetPointLocation(center, insert, GeometricTolerance) != qxInside)
            Fail("qxToolCornerRadiusVisitor::Visit: Arc corner center must be inside insert.");
        // The point of the outline nearest to the origin is taken to be on the corner arc, so its
        // distance is the radius.
        const double radius = std::sqrt(qxMinSquaredDistance::CalculateToGeometry(center, insert));
        const qxTPoint2d<double> size = insert.GetBoundingBox().GetSize();
        const auto isDiameter = [radius](double length) { return std::abs(length - 2 * radius) <= 0.001; };
        // A circle of radius 5 has a box of 10 by 10 and yields 0. An insert of 12 by 12 with a
        // corner of 0.8 yields 0.8, since 12 is not 1.6.
        mRadius = isDiameter(size.x) && isDiameter(size.y) ? 0 : radius;
    }

private:
    double mRadius = 0;
};

class qxToolRadOnHeightVisitor : public qxToolVisitor {
public:
    explicit qxToolRadOnHeightVisitor(double height) : mHeight(height) {}
    double GetRadius() const { return mRadius; }

    using qxToolVisitor::Visit;
    void Visit(const qxTaperMill& tool) override {
        if (SetOnCorner(tool)) return;
        const double angle = GetSteepness(tool), radius = tool.GetCornerRadius();
        // Adds up the flat bottom, the reach of the arc to where the side begins, and the run of
        // the side above that. A diameter of 10, a given corner radius of 1, a taper of 30 and a
        // height of 2 make 4 + 0.87 + 1.5 / tan 60 = 5.73.
        mRadius = mathdef::Sin(angle) * radius + qxToolRadiusCalculator::GetFlatRadius(tool) +
                  (mHeight - GetCornerHeight(tool)) / mathdef::Tan(angle);
    }
    void Visit(const qxChamferMill& tool) override {
        if (SetOnCorner(tool)) return;
        // The line of the side starts from the sharp corner at half the diameter, so the arc needs
        // no term. A diameter of 10, a taper of 45 and a height of 2 give 7, unless the outside
        // radius is smaller.
        mRadius = std::min(tool.GetDiameter() / 2 + mHeight / mathdef::Tan(GetSteepness(tool)),
                           tool.GetOutsideDiameter() / 2);
    }

private:
    // Of the side, from the horizontal.
    template<class Tool> static double GetSteepness(const Tool& tool) {
        return ToRadians(90 - tool.GetTaperAngle());
    }
    template<class Tool> static double GetCornerHeight(const Tool& tool) {
        return (1 - mathdef::Cos(GetSteepness(tool))) * tool.GetCornerRadius();
    }
    // Returns true when mRadius is final, on the bottom or on the corner arc; after false the
    // height is on the side and the caller must compute the radius. With a flat radius of 4, a
    // corner radius of 1 and a taper of 30 the arc ends at height 0.5, and a height of 0.2 gives 4
    // + sqrt(1 - 0.64) = 4.6.
    template<class Tool> bool SetOnCorner(const Tool& tool) {
        if (mHeight < 0) Fail("qxToolRadOnHeightVisitor::Visit: Can't find tool radius on negative height.");
        mRadius = qxToolRadiusCalculator::GetFlatRadius(tool);
        if (mHeight <= GeometricTolerance) return true;
        if (GetCornerHeight(tool) - GeometricTolerance <= mHeight) return false;
        const double radius = tool.GetCornerRadius();
        mRadius += std::sqrt(Squared(radius) - Squared(radius - mHeight));
        return true;
    }

    const double mHeight;
    double mRadius = 0;
};

template<class Visitor> double Ask(const qxTool& tool, Visitor visitor) {
    tool.Accept(visitor);
    return visitor.GetRadius();
}

} // namespace

double qxToolRadiusCalculator::GetFlatRadius(const qxTool& tool) {
    return Ask(tool, qxFlatRadiusCalcVisitor());
}

double qxToolRadiusCalculator::GetCornerRadius(const qxTool& tool) {
    return Ask(tool, qxToolCornerRadiusVisitor());
}

double qxToolRadiusCalculator::GetRadiusOnHeight(const qxTool& tool, double height) {
    return Ask(tool, qxToolRadOnHeightVisitor(height));
}

double qxToolRadiusCalculator::GetMaxHolderArborRadius(const qxTool& tool) {
    const qxTypedRevolvedTool& revolved = qxToolCaster::CastToTypedRevolvedTool(tool);
    // In the outline of a revolved solid x is the distance from the axis, so its largest x is the
    // largest radius.
    return std::max(CastToRevolvedSolid(*revolved.GetHolder().GetSolidDefinition()).GetMaxX(),
                    CastToRevolvedSolid(*revolved.GetArbor().GetSolidDefinition()).GetMaxX());
}

} // namespace cadcam
