#pragma once
#include "toolpath/qxToolPath.h"

namespace cadcam {

// Sums up where a helix fit runs. Other fits throw.
class qxHelixFitInfoGetter {
public:
    using Point = qxTPoint3d<double>;

    explicit qxHelixFitInfoGetter(const qxTPSectionFit&);
    const Point& GetStartPoint() const { return mStartPoint; }
    const Point& GetEndPoint() const { return mEndPoint; }
    const Point& GetStartOrientation() const { return mStartOrientation; } // of the tool
    const Point& GetEndOrientation() const { return mEndOrientation; }
    const Point& GetCenter() const { return mCenter; } // at the height of the start
    const Point& GetAxis() const { return mAxis; }
    double GetHeight() const { return mHeight; }
    double GetSweepAngle() const { return mSweepAngle; }

private:
    class HelixFitInfoGetter;
    Point mStartPoint, mEndPoint, mStartOrientation, mEndOrientation, mCenter, mAxis;
    double mHeight = 0, mSweepAngle = 0;
};

} // namespace cadcam
