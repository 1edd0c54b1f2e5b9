#pragma once
#include "geometry/core/qxMatrix.h"
#include "geometry/mesh/qxTMesh.h"
#include "geometry/utilities/qxAngle.h"

namespace cadcam {

// Outlines from which tools for turning are put together, and their round holders. The outlines are closed,
// run counter-clockwise and have true arcs. Impossible measures throw; the checks can be asked for by
// themselves.
template<class T> class qxGenericExtrudedToolHelper {
public:
    using Point = qxTPoint2d<T>;
    using Contour = qx2dContour<T>;
    using Degrees = measures::qxAngleDegree<T>;

    // Touches both axes.
    static Contour CreateCircularToolProfile(T diameter);
    // A rhombus around a circle of the diameter, grown by the nose radius. The nose, or the centre of its
    // arc, lies at the point, and the edge that follows it runs in the direction of the rotation.
    static Contour CreateDiamondToolProfile(T noseRadius, T diameter, const Degrees& noseAngle,
                                            const Degrees& rotation, T x, T y);
    // Stands on its tip, with its left side on the y axis.
    static Contour CreateDrillToolProfile(T radius, T length, const Degrees& tipAngle);
    // The angles are those at both ends of the horizontal side. With a corner radius, the point is the centre
    // of the first corner's arc.
    static Contour CreateTrapezoidProfile(T horizontalLength, T verticalHeight, const Degrees& sideAngle1,
                                          const Degrees& sideAngle2, T cornerRadius, const Degrees& rotation,
                                          T x, T y);
    static void RotateAndTranslate(Contour&, const Degrees&, T x, T y);

    static void ValidateCircularToolParameters(T diameter);
    static void ValidateDiamondToolParameters(T noseRadius, T diameter, const Degrees& noseAngle);
    static void ValidateDrillToolParameters(T radius, T length, const Degrees& tipAngle);
    static void ValidatePolygonizingTolerance(T tolerance);

    // Holders made from their outline as seen from above. They are turned about the origin at last.
    using Mesh = misc::qxAutoPointer<qxTMesh<double>>;
    using Rotation = qxMatrix<double, 3, 3>;

    // Keeps what lies in a window around the position, as long as the width and as high as the diameter, and
    // makes it round.
    static Mesh CreateRoundShankHolderWithoutHead(const qx2dPolyLine<double>& holderProfile, double diameter,
                                                  double width, const Point& position, const Rotation&,
                                                  std::int32_t units, double chordTolerance);
    // The outline becomes the head, on the side that the hand tells, 1 or another, and a round shank with a
    // chamfer reaches from there to the end. The length is that of both, with its middle at the position.
    // Without an outline there is no head.
    static Mesh CreateRoundShankHolder(const qx2dPolyLine<double>& holderProfile, std::int32_t hand,
                                       double width, double length, const Point& position, const Rotation&,
                                       std::int32_t units, double chordTolerance);

private:
    struct Corner;
    static Contour MakeOutline(const std::vector<Corner>&, T radius, double rotation, T x, T y);
};

extern template class qxGenericExtrudedToolHelper<float>;
extern template class qxGenericExtrudedToolHelper<double>;

} // namespace cadcam
