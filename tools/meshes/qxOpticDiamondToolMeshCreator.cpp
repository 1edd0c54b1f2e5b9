/*
 * Meshes optic diamond tools as two convex bodies, a front one for the cutting part and a back one
 * for the rest of the shank, with holder and arbor added as parts of their own. DiamondBody
 * collects the planes of each body, among them planes that touch the clearance surface along the
 * nose, and MeshConvexPlaneBody turns them into triangles. The pieces are then merged, mirrored if
 * needed, welded and given normals, in this order. Sampling the nose sets both the precision and
 * the cost.
 */
#include "geometry/core/qxScalarMath.h"
#include "geometry/mesh/ComputeFaceNormals.h"
#include "tools/MillParameters.h"
#include "tools/meshes/ConvexPlaneBody.h"
#include "tools/meshes/ToolMeshCreators.h"
#include "tools/qxOpticDiamondGeometry.h"

#include <algorithm>

namespace cadcam {

namespace {

using namespace qxOpticDiamondGeometry;
using Point = qxTPoint3d<double>;
using Plane = qxTPlane<double>;
using Mesh = qxTMesh<double>;

// Half the length of the cutting edge's ellipse, which a conical clearance surface forms in the rake plane.
double GetCuttingCurveSemiMinorAxis(bool conical, double radius, double clearance, double rake) {
    if (!conical) return radius;
    // Measured from the tip of the edge: edge is the way along the rake plane to the axis of the
    // cone, rise the height lost on it, and apex the height from the tip to the cone's point.
    const double edge = radius / mathdef::Cos(rake), rise = radius * mathdef::Tan(rake),
                 apex = radius / mathdef::Tan(clearance);
    // The ratio from the law of sines in the triangle of the cone's point, the place where the
    // plane crosses the axis, and the far end of the ellipse. Times the sine of the clearance it
    // gives the way from the axis to that far end.
    const double side = (apex - rise) / mathdef::Sin(rake + M_PI / 2 - clearance);
    // Half the long axis, which is also the way from the tip to the centre of the ellipse.
    const double middle = (mathdef::Sin(clearance) * side + edge) / 2;
    // At the height of that centre the cone is cut by a circle, and half its chord through the
    // centre is the result. Without rake the distance is 0 and the radius itself comes out.
    const double radiusThere = mathdef::Tan(clearance) * (apex - mathdef::Sin(rake) * middle),
                 distance = mathdef::Cos(rake) * (edge - middle);
    return std::sqrt(Squared(radiusThere) - Squared(distance));
}

class DiamondBody {
public:
    DiamondBody(const qxOpticDiamondTool& tool, const qxToolMeshOptions& options)
        : mTool(tool), mOptions(options), mSurface(tool),
          mPlanes(ComputePlanes(tool, mSurface, options.offset)),
          mIncluded(ToRadians(tool.GetIncludedAngle())), mClearance(ToRadians(tool.GetClearanceAngle())),
          mIsConical(tool.GetClearanceType() == 0), mIsHalf(tool.GetMidPlaneOption() != 0) {}

    // The cutting part ends at the junction plane, where the non-cutting one begins.
    misc::qxAutoPointer<Mesh> CreateBodyMesh(bool cutting, bool nonCutting) const {
        // The front body is closed by the rake plane above and the junction behind, the back body
        // by the top and back planes.
        std::vector<Plane> front{mPlanes[Junction], mPlanes[Bottom], mPlanes[Rake]},
            back{mPlanes[Top], mPlanes[Bottom], mPlanes[Back]};
        for (std::vector<Plane>* body : {&front, &back}) {
            body->insert(body->end(), {mPlanes[SideMinusY], mPlanes[FlankMinusY]});
            if (mIsHalf)
                body->push_back(mPlanes[Middle]);
            else
                body->insert(body->end(), {mPlanes[FlankPlusY], mPlanes[SidePlusY]});
        }
        const Plane& junction = mPlanes[Junction];
        // The junction turned round, so that the back body begins where the front one ends. Offset
        // times normal is a point on the plane, given a normal of unit length.
        back.push_back({-1.0 * junction.normal, junction.offset * junction.normal});
        for (const double angle : SampleNose()) {
            const ClearanceSurface::Generator generator = mSurface.GetGenerator(angle, mOptions.offset);
            for (std::vector<Plane>* body : {&front, &back})
                body->push_back({generator.normal, generator.point});
        }

        auto mesh = misc::MakeAuto<Mesh>(mTool.GetUnits());
        if (cutting) mesh->Merge(*MeshConvexPlaneBody(front, junction, mTool.GetUnits(), true));
        if (nonCutting) mesh->Merge(*MeshConvexPlaneBody(back, junction, mTool.GetUnits(), true));
        // Half a nose is built between the planes of minus y and the middle plane. Option 1 keeps
        // that half, other values give its mirror image.
        if (mIsHalf && mTool.GetMidPlaneOption() != 1) Mirror(*mesh);
        // Welding joins the two bodies along the junction. The normals come last, because the
        // triangles have none until then.
        WeldMeshPoints(*mesh, Squared(qxTraits<double>::Eps));
        ComputeFaceNormals(*mesh);
        return mesh;
    }

private:
    Point Meet(PlaneIndex a, PlaneIndex b, PlaneIndex c) const {
        Point point;
        return intersect::qxPlaneIntersector<double>::IntersectThreePlanes(point, mPlanes[a], mPlanes[b],
                                                                           mPlanes[c]);
    }

    // Turning every triangle keeps the faces outside.
    static void Mirror(Mesh& mesh) {
        for (Point& point : mesh.GetPoints()) point.y = -point.y;
        for (auto& triangle : mesh.GetTriangles()) std::swap(triangle.point[1], triangle.point[2]);
    }

    // How far down and how far out the middle plane of half a nose cuts the clearance surface.
    double GetBottomRadius() const {
        if (!mIsConical) return mTool.GetRadius() - mOptions.offset;
        // Moving a cone's surface inwards by the offset takes offset / cos(clearance) off its
        // radius at a given height, which is more than the offset itself.
        return mTool.GetRadius() - mOptions.offset / mathdef::Cos(mClearance) + GetBottomNarrowing();
    }
    // A bottom plane offset of 5 and a clearance of 10 degrees give -0.176 * 5 = -0.88, so the
    // cone is narrower there.
    double GetBottomNarrowing() const { return -mathdef::Tan(mClearance) * mPlanes[Bottom].offset; }

    // The polar angles at which planes touch the clearance surface.
    std::vector<double> SampleNose() const {
        constexpr double largestStep = 3 * qxTraits<double>::DegToRad;
        // Bodies of more than a few hundred planes take too long.
        constexpr double smallestStep = largestStep / 6;
        const double edgeRadius =
            GetCuttingCurveSemiMinorAxis(mIsConical, std::max(mTool.GetRadius() - mOptions.offset, 0.0),
                                         mClearance, ToRadians(mTool.GetRakeAngle()));
        // The edge radius isn't a number for a cone without clearance, where the way to its point
        // is infinite; fmax then takes the bottom radius.
        const double radius = std::max(std::fmax(edgeRadius, GetBottomRadius()), 0.0);
        // A radius of 0 makes the quotient infinite; the clamp turns that into a cosine of 0,
        // which leads to the largest step.
        const double cosine = std::clamp(1 - mOptions.chordTolerance / radius, 0.0, 1.0);
        const double step = std::clamp(2 * std::acos(cosine), smallestStep, largestStep);
        // Odd, so that the tip is touched.
        const int count = std::max(int(std::ceil(2 * mIncluded / step)) | 1, 3);

        std::vector<double> angles;
        // Runs from -mIncluded to mIncluded. With 60 degrees and steps of 3, 120 / 3 = 40 is made
        // 41, so the angles are 3 degrees apart and number 20 is 0.
        for (int i = 0; i < count; ++i) angles.push_back(i * 2 * mIncluded / (count - 1) - mIncluded);
        if (mIsHalf)
            for (const double angle : {GetAngleOfEdgeEnd(), GetAngleOfBottomEnd()})
                if (std::abs(angle) < mIncluded) angles.push_back(angle);
        std::ranges::sort(angles);
        return angles;
    }

    // Where the cutting edge meets the middle plane of half a nose.
    double GetAngleOfEdgeEnd() const {
        // With IsLower as the order, max picks the higher of two points. The line from top along
        // the rake and middle planes is followed to the clearance surface, unless the flank cuts
        // it off first.
        const Point top = std::max(Meet(Middle, Top, Junction), Meet(Middle, Top, FlankMinusY), IsLower),
                    flank =
                        std::max(Meet(Rake, FlankMinusY, Ruling), Meet(Rake, FlankMinusY, Middle), IsLower);
        Point end;
        const Point edge = Cross(mPlanes[Rake].normal, mPlanes[Middle].normal);
        if (!IntersectLineQuadric(mSurface.GetQuadric(mOptions.offset), edge, top, end) || flank.y > end.y)
            end = flank;
        const Point fromCentre = end - mSurface.centre;
        // What is left after taking out the part along the axis points away from it, and its y is
        // the sine of the polar angle. The clamp guards asin against rounding.
        const Point radial = fromCentre - Dot(fromCentre, mSurface.axis) * mSurface.axis;
        return std::asin(std::clamp(radial.GetNormalized().y, -1.0, 1.0));
    }
    static bool IsLower(const Point& a, const Point& b) { return a.z < b.z; }

    double GetAngleOfBottomEnd() const {
        const double radius = GetBottomRadius(),
                     end = GetBottomNarrowing() - mOptions.offset / mathdef::Cos(mClearance);
        return radius > 0 ? std::asin(std::clamp(end / radius, -1.0, 1.0)) : -M_PI / 2;
    }

    const qxOpticDiamondTool& mTool;
    const qxToolMeshOptions& mOptions;
    ClearanceSurface mSurface;
    Planes mPlanes;
    double mIncluded, mClearance;
    bool mIsConical, mIsHalf;
};

class qxOpticDiamondToolMeshCreator : public qxToolMeshBase<double> {
public:
    qxOpticDiamondToolMeshCreator(const qxOpticDiamondTool& tool, const qxToolMeshOptions& options)
        : mTool(tool), mOptions(options) {}

    misc::qxAutoPointer<Mesh> CreateMesh(bool) override {
        auto mesh = misc::MakeAuto<Mesh>(mTool.GetUnits());
        const bool cutting = mOptions.Has(qxCuttingPartFlag), nonCutting = mOptions.Has(qxNonCuttingPartFlag);
        if (cutting || nonCutting) {
            mOptions.CheckTolerance();
            // Replaces the empty mesh, so it has to come before holder and arbor are added.
            // DiamondBody only refers to the options and is gone after this line.
            mesh = DiamondBody(mTool, mOptions).CreateBodyMesh(cutting, nonCutting);
        }
        // The arbor stands at the lower back edge of the shank.
        const Point back(ClearanceSurface(mTool).centre.x - mTool.GetThickness(), 0, mTool.GetLength());
        const auto place = [&](double height) {
            return qxMatrix<double, 4, 4>::CreateTranslation(back + Point(0, 0, height));
        };
        if (mOptions.Has(qxHolderFlag))
            AddPartMesh(*mesh, mTool.GetHolder(), place(mTool.GetArbor().GetHeight()), mOptions);
        if (mOptions.Has(qxArborFlag)) AddPartMesh(*mesh, mTool.GetArbor(), place(0), mOptions);
        return mesh;
    }

private:
    const qxOpticDiamondTool& mTool;
    qxToolMeshOptions mOptions;
};

} // namespace

qxToolMeshCreatorPtr MakeMeshCreator(const qxOpticDiamondTool& tool, const qxToolMeshOptions& options) {
    return qxToolMeshCreatorPtr(new qxOpticDiamondToolMeshCreator(tool, options));
}

} // namespace cadcam
