#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <initializer_list>
#include <vector>

namespace cadcam {

// Draws an outline. Each element starts exactly where the last one ended.
class qxOutlinePath {
public:
    using Point = qxTPoint2d<double>;

    explicit qxOutlinePath(const Point& start) : mStart(start), mEnd(start) {}

    // Draws nothing to a point that is practically reached.
    qxOutlinePath& LineTo(const Point& end);
    qxOutlinePath& LinesTo(std::initializer_list<Point> points);
    // Throws when the path and the arc's end don't lie on one circle.
    qxOutlinePath& ArcTo(const Point& center, const Point& end, bool clockwise = false);
    // Draws a line to the outline's start and adds the outline as it is, with the rounding at its joints.
    qxOutlinePath& Follow(const qx2dContour<double>&);
    qxOutlinePath& Close();

    const Point& GetEnd() const { return mEnd; }
    const qx2dContour<double>& GetContour() const { return mContour; }

private:
    Point mStart, mEnd;
    qx2dContour<double> mContour;
};

// One path through profiles that lie apart; x is the radius. It runs from one to the next on the axis, where
// it encloses nothing, and visits those that stay away from the axis by a way there and back.
qx2dContour<double> StringTogether(std::vector<qx2dContour<double>> profiles);

} // namespace cadcam
