#pragma once
#include "tools/qxRevolvedProfileNormalization.h"

// The steps behind the normal form, which call one another. Each edits the profile in place and may reverse
// its elements: no other contour may share them.
namespace cadcam::qxRevolvedProfileNormalization {

// NormalizeProfile for the outline of one body, whose elements are nobody else's. What unites bodies calls
// this: taking its results apart again would never end.
template<class T> bool NormalizeBody(qx2dContour<T>&, T tolerance);

// Continuity

// Every element starts exactly where the one before it ends.
template<class T> void CloseProfileGaps(qx2dContour<T>&, T tolerance);
// The runs of elements of which each starts where the one before it ends, but for rounding.
template<class T> std::vector<qx2dContour<T>> SplitAtGaps(const qx2dContour<T>&);
// Closes gaps between elements in any order and direction. False when several pieces remain.
template<class T> bool ConnectProfile(qx2dContour<T>&, T tolerance);
// The same for outlines that may consist of several loops, one after another: each is a body of its own.
template<class T> bool ConnectLoops(qx2dContour<T>&, T tolerance);
template<class T> std::vector<qx2dContour<T>> SplitIntoClosedProfiles(const qx2dContour<T>&, T tolerance);
// One profile of several. False when they don't form one; they then lie side by side.
template<class T> bool ComposeParts(qx2dContour<T>& profile, std::vector<qx2dContour<T>>& parts, T tolerance);
// Lines to its neighbours take the place of each point.
template<class T> qx2dContour<T> ConnectProfilePoints(const qx2dContour<T>&);

// Simplicity

// One level of lines and arcs, none of them tiny, without doubled lines and without joints in the middle of a
// line. Unless it may shrink, the profile keeps doubled lines that make its extent.
template<class T> void SimplifyProfile(qx2dContour<T>&, T tolerance, bool allowShrinking);
// Lines that run back along the one before them.
template<class T> void RemoveFoldedLines(qx2dContour<T>&, T tolerance, bool allowShrinking);
template<class T> qx2dContour<T> MergeProfileSegments(const qx2dContour<T>&, T tolerance);
template<class T> bool IsPointNearLine(const qx2dLine<T>&, const qxTPoint2d<T>&, T tolerance);
template<class T> void MergeHorizontalLines(qx2dContour<T>&);

// Direction and start

template<class T> void OrientProfile(qx2dContour<T>&);
// The element nearest the axis becomes the first one, of several the lowest or the highest. False for an open
// profile, which stays as it is.
template<class T> bool RotateToLowestInnerStart(qx2dContour<T>&, T tolerance);
template<class T> bool RotateToHighestInnerStart(qx2dContour<T>&, T tolerance);
template<class T> using ElementPosition = typename qx2dContour<T>::Elements::const_iterator;
template<class T> ElementPosition<T> FindLowestInnerStart(const qx2dContour<T>&, T tolerance);
template<class T> ElementPosition<T> FindHighestInnerStart(const qx2dContour<T>&, T tolerance);
template<class T> void RotateContourStart(qx2dContour<T>&, ElementPosition<T> newStart);

// The axis

template<class T> qx2dContour<T> CutProfileAtAxis(const qx2dContour<T>&); // what lies right of it
// Leads the ends of an open profile to the axis, or connects them when they lie at one height.
template<class T> void CloseProfileAtAxis(qx2dContour<T>&, T tolerance);
template<class T> void SnapProfileEndsToAxis(qx2dContour<T>&, T tolerance);
// A closed profile loses what lies on the axis.
template<class T> void OpenProfileAtAxis(qx2dContour<T>&, T tolerance);
template<class T> void RemoveAxisLines(qx2dContour<T>&, T tolerance);
// Open ones first, from the lowest start up.
template<class T> void SortSubContours(std::vector<qx2dContour<T>>&);

} // namespace cadcam::qxRevolvedProfileNormalization
