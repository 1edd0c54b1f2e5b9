/*
 * Sorts visited geometry by its side of the splitter: left pieces go to mFirst, right ones to
 * mSecond. Polylines and contours are taken apart down to lines and arcs, so both results get
 * single elements and no groups. A throw midway leaves the pieces added before it in place.
 */
#include "geometry/splitting/qx2dContourSplit.h"

#include "geometry/core/qxGeometryCopy.h"
#include "geometry/splitting/SplitByLine.h"

namespace intersect {
namespace {

template<class T> void Append(qx2dContour<T>& contour, const qx2dPieces<T>& pieces) {
    for (const auto& piece : pieces) contour.AddGeometry(piece);
}

} // namespace

template<class T> void qx2dContourSplit<T>::Visit(const qx2dArc<T>& arc) {
    qx2dPieces<T> left, right;
    SplitArcByLine(arc, mSplitter, left, right);
    Append(mFirst, left);
    Append(mSecond, right);
}

template<class T> void qx2dContourSplit<T>::Visit(const qx2dLine<T>& line) {
    qx2dPieces<T> left, right;
    // When this returns false, left and right are still empty, so the option alone decides.
    if (SplitLineByLine(line, mSplitter, left, right)) {
        Append(mFirst, left);
        Append(mSecond, right);
        return;
    }
    const auto addCopy = [&line](qx2dContour<T>& contour) {
        contour.AddGeometry(cadcam::qxGeometryCopy::CopyGeometry2dPtr<T>(line));
    };
    switch (mImpossible) {
    case ImpossibleSplitOption::ToFirst:
        return addCopy(mFirst);
    case ImpossibleSplitOption::ToSecond:
        return addCopy(mSecond);
    // Each contour gets a copy of its own, so they don't share one object.
    case ImpossibleSplitOption::ToBoth:
        addCopy(mFirst);
        return addCopy(mSecond);
    case ImpossibleSplitOption::Drop:
        return;
    case ImpossibleSplitOption::Throw:
        throw misc::qxException(0, "Split geoemtry impossible");
    }
    // Reached just by a value outside the named options, as each case returns or throws.
    throw misc::qxException(0, "Unknown type of impossible split option");
}

template<class T> void qx2dContourSplit<T>::Visit(const qx2dPolyLine<T>& polyLine) {
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment) Visit(*segment);
}

template<class T> void qx2dContourSplit<T>::Visit(const qx2dContour<T>& contour) {
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
}

template<class T> void qx2dContourSplit<T>::Visit(const qx2dPoint<T>&) {
    throw misc::qxException(0, "Unable to split a point");
}

template<class T> void qx2dContourSplit<T>::Visit(const qx2dCurve<T>&) {
    throw misc::qxException(0, "Unable to copy abstract class");
}

template class qx2dContourSplit<float>;
template class qx2dContourSplit<double>;

} // namespace intersect
