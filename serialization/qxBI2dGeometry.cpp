/*
 * Turns typed records of a binary stream into new 2d geometry objects. The operator for a pointer
 * reads the type number, compares it with a type that may have been announced, makes the matching
 * element and passes it to the operator for its fields. Lines, arcs, contours and polylines hold
 * further records, so that path calls itself. The announced type, the current type and the depth
 * are shared by all levels, which makes one reader unfit for two reads at once.
 */
#include "serialization/qxBI2dGeometry.h"

#include "serialization/StreamCounts.h"

namespace cadcam {
namespace {

// Contours may hold contours; a damaged stream must not exhaust the stack with them.
constexpr int MaxDepth = 1000;

// Being noreturn, it lets a switch case or a function with a result end here without a break or
// return.
[[noreturn]] void Refuse(const char* text) {
    throw misc::qxException(0, text);
}

} // namespace

// The two flags given as false are those for compact data and two-byte characters, so the owner's
// settings for them don't reach this reader.
template<class T>
qxBI2dGeometry<T>::qxBI2dGeometry(misc::qxBinInputStream& stream, std::uint32_t version, bool longSizes)
    : mStream(stream), mReader(&stream, false, false, longSizes), mVersion(version) {}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::ReadGeometryType() {
    return mReader.Read(mCurrentType);
}

template<class T> qxTPoint2d<T> qxBI2dGeometry<T>::ReadCoordinates() {
    qxTPoint2d<T> point;
    mReader.Read(point.x);
    mReader.Read(point.y);
    return point;
}

// Line ends, centres and vertices are complete records of their own.
template<class T> qxTPoint2d<T> qxBI2dGeometry<T>::ReadPointRecord() {
    // The expectation holds for one record, so it must be set right before the read that uses it
    // up.
    ExpectGeometryType(Point);
    GeometryPtr point;
    *this >> point;
    return point->GetStartPoint();
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(qx2dPoint<T>& point) {
    point.SetPoint(ReadCoordinates());
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(qx2dLine<T>& line) {
    const qxTPoint2d<T> start = ReadPointRecord();
    // The start has its own statement because C++ leaves the order of arguments open; two reads in
    // this call could swap the ends.
    line = qx2dLine<T>(start, ReadPointRecord());
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(qx2dArc<T>& arc) {
    const qxTPoint2d<T> center = ReadPointRecord();
    T radius, startAngle, sweepAngle;
    mReader.Read(radius);
    mReader.Read(startAngle);
    mReader.Read(sweepAngle);
    // Versions 914 to 920 and those from 922 on store both ends after the angles; 921 has the
    // older layout.
    const bool hasEndPoints = mVersion >= 914 && mVersion != 921;
    if (hasEndPoints) {
        // Declarators of one declaration are evaluated from left to right, so the start is read
        // before the end.
        const qxTPoint2d<T> start = ReadPointRecord(), end = ReadPointRecord();
        arc = qx2dArc<T>(center, radius, startAngle, sweepAngle, start, end);
    } else {
        arc = qx2dArc<T>(center, radius, startAngle, sweepAngle);
    }
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(qx2dContour<T>& contour) {
    // The count is read once. Elements may be of any readable type, because the expectation was
    // cleared when the contour's own type was read.
    for (std::size_t left = ReadCount(mReader, mStream); left > 0; --left) {
        GeometryPtr element;
        *this >> element;
        contour.AddGeometry(element);
    }
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(qx2dPolyLine<T>& polyLine) {
    std::size_t left = ReadCount(mReader, mStream);
    const bool countsLines = mVersion <= 391;
    // A chain of n lines has n + 1 points: a stored 3 means four point records, while 0 still
    // means none.
    if (countsLines && left > 0) ++left;
    for (; left > 0; --left) polyLine.AddPointIfDistinct(ReadPointRecord());
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(qx2dCurve<T>& curve) {
    std::int32_t degree;
    mReader.Read(degree);
    std::vector<qxTPoint2d<T>> points;
    // Degree 3 gives four points. The 64-bit counter can pass the largest 32-bit degree, where a
    // 32-bit one would overflow.
    for (std::int64_t i = 0; i <= degree; ++i) {
        // A type number stands before each point and has to be consumed, though its value isn't
        // compared with anything.
        ReadGeometryType();
        points.push_back(ReadCoordinates());
    }
    curve.SetControlPoints(degree, points);
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(qx2dBoundingBox<T>& box) {
    const qxTPoint2d<T> first = ReadCoordinates();
    // Resetting the box keeps its former extent out of the result.
    box = {};
    box.Add(first);
    box.Add(ReadCoordinates());
    return mStream;
}

template<class T>
template<class Element>
typename qxBI2dGeometry<T>::GeometryPtr qxBI2dGeometry<T>::ReadElement() {
    // The element stays local until its fields are read, so an exception leaves the caller's
    // pointer alone.
    auto element = misc::MakeAuto<Element>();
    *this >> *element;
    return element;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::operator>>(GeometryPtr& geometry) {
    // Counts the records that are open, points inside lines included. When the constructor throws,
    // the destructor doesn't run, so the check must come before the increment to keep the count
    // balanced.
    struct Level {
        explicit Level(int& depth) : depth(depth) {
            if (depth == MaxDepth) Refuse("Contours are nested too deeply");
            ++depth;
        }
        ~Level() { --depth; }
        int& depth;
    } level(mDepth);

    ReadGeometryType();
    // Taken and cleared before the comparison, so neither nested records nor a read after a
    // refusal inherit it.
    const std::int32_t expected = std::exchange(mExpectedType, None);
    if (expected != None && expected != mCurrentType)
        Refuse("Geometry type is differs from expected geometry type");
    // The type is evaluated once here; nested records overwrite mCurrentType while the element is
    // read.
    switch (mCurrentType) {
    case Point:
        geometry = ReadElement<qx2dPoint<T>>();
        break;
    case Line:
        geometry = ReadElement<qx2dLine<T>>();
        break;
    case Arc:
        geometry = ReadElement<qx2dArc<T>>();
        break;
    case Contour:
        geometry = ReadElement<qx2dContour<T>>();
        break;
    case PolyLine:
        geometry = ReadElement<qx2dPolyLine<T>>();
        break;
    case BezierCurve:
        return ReadBezierCurve(geometry);
    case Spline:
        Refuse("Please define >> operator for spline.");
    case ClosedContour:
        Refuse("Please define >> operator for closed contour.");
    case Ellipse:
        Refuse("Please define >> operator for ellipse.");
    default:
        Refuse("Unknown geometric type");
    }
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBI2dGeometry<T>::ReadBezierCurve(GeometryPtr&) {
    Refuse("Please setup a valid Bezier object.");
}

// The member bodies are visible only here, so a further T needs its own instantiation.
template class qxBI2dGeometry<float>;
template class qxBI2dGeometry<double>;

} // namespace cadcam
