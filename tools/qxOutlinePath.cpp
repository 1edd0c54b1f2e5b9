#include "tools/qxOutlinePath.h"

#include "geometry/joining/CloseContour.h"

namespace cadcam {

qxOutlinePath& qxOutlinePath::LineTo(const Point& end) {
    if (SquaredDistance(mEnd, end) <= qxTraits<double>::Eps2) return *this;
    mContour.AddGeometry(misc::MakeAuto<qx2dLine<double>>(mEnd, end));
    mEnd = end;
    return *this;
}

qxOutlinePath& qxOutlinePath::LinesTo(std::initializer_list<Point> points) {
    for (const Point& point : points) LineTo(point);
    return *this;
}

qxOutlinePath& qxOutlinePath::ArcTo(const Point& center, const Point& end, bool clockwise) {
    mContour.AddGeometry(misc::MakeAuto<qx2dArc<double>>(center, mEnd, end, clockwise));
    mEnd = end;
    return *this;
}

qxOutlinePath& qxOutlinePath::Close() {
    if (!mContour.GetElements().empty()) qx2dContourUtils::CloseContour(mContour);
    mEnd = mStart;
    return *this;
}

} // namespace cadcam
