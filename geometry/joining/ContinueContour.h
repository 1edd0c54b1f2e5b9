#pragma once
#include "geometry/core/qx2dGeometry.h"

// Lines and arcs are put together so that each begins exactly where the one before it ends.
namespace cadcam::qx2dContourUtils {

// Lets the pointer hold the element between other ends. An arc still runs through its old middle point.
template<class T>
void ChangeEndPoints(misc::qxAutoPointer<qx2dGeometry<T>>& element, const qxTPoint2d<T>& start,
                     const qxTPoint2d<T>& end);
// Lets the first element end and the second one begin halfway between the two; false when they lie apart.
template<class T>
bool JoinEndPoints(misc::qxAutoPointer<qx2dGeometry<T>>& first, misc::qxAutoPointer<qx2dGeometry<T>>& second,
                   T tolerance);
// Appends copies, and a line in front of them when their start lies apart from the contour's end.
template<class T> void JoinContours(qx2dContour<T>& contour, const qx2dContour<T>& continuation);

// Appends the line or arc from the contour's end on, wherever it began before. An end next to the contour's
// start closes it. The first element is shared, later ones are new.
template<class T>
void AddContinuousGeometry(const misc::qxAutoPointer<qx2dGeometry<T>>& element, qx2dContour<T>& contour);

} // namespace cadcam::qx2dContourUtils
