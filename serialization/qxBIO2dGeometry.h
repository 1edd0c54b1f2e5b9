#pragma once
#include <cstdint>

namespace cadcam {

// What the reader and the writer of 2d geometry records have in common.
class qxBIO2dGeometry {
public:
    enum GeometryType : std::int32_t {
        None = -1,
        Point = 0,
        Line = 1,
        Arc = 2,
        Spline = 3,
        Contour = 4,
        PolyLine = 5,
        ClosedContour = 6,
        Ellipse = 8,
        BezierCurve = 9
    };

protected:
    ~qxBIO2dGeometry() = default;
};

} // namespace cadcam
