/*
 * Models plane geometry as a small class tree read through one set of virtual queries for ends,
 * length, validity and bounding box. Code that needs the concrete kind passes a visitor, and the
 * element hands itself to it. Lines, arcs and contours pair their cached box with a stale flag;
 * points and polylines have a box but no flag. A contour holds a list of pointers to elements, so
 * it matters whether an operation clones those elements or shares them. The extern list at the end
 * keeps including code from instantiating the float and double versions itself.
 */
#pragma once
#include "geometry/core/qxBoundingBox.h"
#include "geometry/core/qxGeometryVisitors.h"
#include "geometry/core/qxLineIterator.h"

#include <list>
#include <vector>
namespace cadcam {
namespace qxGeometryCopy {
// Declaring these is enough here, since the contour constructor takes its visitor by reference.
// Code that creates a visitor needs the full definition.
template<class T, template<class> class P> class qx2dGeometryCopyVisitor;
template<class T, template<class> class P> class qx3dGeometryCopyVisitor;
} // namespace qxGeometryCopy

// A value with fixed bounds.
template<class T> class qxRangedValue {
    // The bounds are ordinary members, so copying or assigning a ranged value carries its limits
    // along. mValue starts at zero without passing Check; the three ranges in qx2dArc all contain
    // zero, and a new range that doesn't needs a Set before its first Get.
    T mMin, mMax, mValue{};

public:
    constexpr qxRangedValue(T lo, T hi) : mMin(lo), mMax(hi) {}
    T Get() const { return mValue; }
    T GetMin() const { return mMin; }
    T GetMax() const { return mMax; }
    T Check(T v) const {
        // The test is negated so that NaN, which fails both comparisons, is refused too. Both
        // limits are allowed: in a range of -360 to 360, 360 passes and 361 throws.
        if (!(mMin <= v && v <= mMax)) throw misc::qxRangeException<T>(mMin, mMax, v, 0);
        return v;
    }
    // Check runs before the assignment, so a refused value leaves the old one in place.
    void Set(T v) { mValue = Check(v); }
};

// The curves of the plane. Const queries fill caches, but a second one writes nothing: ask an element for its
// box once before several threads read it.
template<class T> class qx2dGeometry {
public:
    using Scalar = T;
    using Point = qxTPoint2d<T>;
    using Box = qx2dBoundingBox<T>;
    using Ptr = misc::qxAutoPointer<qx2dGeometry>;
    virtual void AcceptVisitor(qx2dGeometryVisitor<T>&) = 0;
    virtual void AcceptVisitor(qx2dGeometryConstVisitor<T>&) const = 0;
    // The box and both ends are returned by reference, so an implementation must keep them stored
    // in the object. That is why an arc, whose ends follow from its angles, has members to hold
    // them.
    virtual const Box& GetBoundingBox() const = 0;
    virtual const Point& GetStartPoint() const = 0;
    virtual const Point& GetEndPoint() const = 0;
    virtual bool IsValid(T tolerance) const = 0;
    virtual T GetLength() const = 0;
    // An element kind without its own override throws when reversed; qx2dPoint is one.
    virtual void Reverse() { throw misc::qxException(0, "Not implemented"); }
    virtual ~qx2dGeometry() = default;

protected:
    qx2dGeometry() = default;
    // Copying is protected so that nobody copies through a base reference, which would cut off the
    // derived data. To clone elements of mixed kinds, go through a copy visitor.
    qx2dGeometry(const qx2dGeometry&) = default;
    qx2dGeometry& operator=(const qx2dGeometry&) = default;
};

// The text is the same for each class, but it has to be expanded inside the class: only there does
// *this have the concrete type that selects the right Visit overload. Moved to the base, it would
// pass a plain qx2dGeometry.
#define QX_2D_ACCEPT                                                                                         \
    void AcceptVisitor(qx2dGeometryVisitor<T>& v) override {                                                 \
        v.Visit(*this);                                                                                      \
    }                                                                                                        \
    void AcceptVisitor(qx2dGeometryConstVisitor<T>& v) const override {                                      \
        v.Visit(*this);                                                                                      \
    }
#define QX_2D_QUERIES                                                                                        \
    const qx2dBoundingBox<T>& GetBoundingBox() const override;                                               \
    const qxTPoint2d<T>& GetStartPoint() const override;                                                     \
    const qxTPoint2d<T>& GetEndPoint() const override;                                                       \
    bool IsValid(T) const override;                                                                          \
    T GetLength() const override;

template<class T> class qx2dCurve : public qx2dGeometry<T> { // extension point, no concrete class
public:
    QX_2D_ACCEPT
    virtual void Polygonize(int count, qx2dPolyLine<T>& out) const = 0;
    virtual int GetDegree() const = 0; // > 1 is unsupported
    virtual void SetControlPoints(int degree, const std::vector<qxTPoint2d<T>>&) = 0;
};

template<class T> class qx2dPoint : public qx2dGeometry<T> {
    qxTPoint2d<T> mPoint;
    // No flag tells whether this box is current. SetPoint and assignment leave it untouched, so a
    // query must compare it with mPoint before returning it.
    mutable qx2dBoundingBox<T> mBox;

public:
    qx2dPoint() = default;
    explicit qx2dPoint(const qxTPoint2d<T>& p) : mPoint(p) {}
    qx2dPoint(const qx2dPoint& o) : qx2dGeometry<T>(o), mPoint(o.mPoint) {} // box restarts empty
    qx2dPoint& operator=(const qx2dPoint& o) {
        mPoint = o.mPoint;
        return *this;
    }
    const qxTPoint2d<T>& GetPoint() const { return mPoint; }
    void SetPoint(const qxTPoint2d<T>& p) { mPoint = p; }
    QX_2D_ACCEPT QX_2D_QUERIES
};
template<class T> qx2dPoint<T> operator*(const qx2dPoint<T>& p, T factor) {
    return qx2dPoint<T>(p.GetPoint() * factor);
}
template<class T> qx2dPoint<T> operator-(const qx2dPoint<T>& a, const qx2dPoint<T>& b) {
    return qx2dPoint<T>(a.GetPoint() - b.GetPoint());
}
template<class T> T CrossProduct(const qx2dPoint<T>& a, const qx2dPoint<T>& b) {
    return Cross(a.GetPoint(), b.GetPoint());
}

template<class T> class qx2dLine : public qx2dGeometry<T> {
    qxTPoint2d<T> mStart, mEnd;
    mutable qx2dBoundingBox<T> mBox;
    // Starts true so that a line built from two points measures its box on the first query. A new
    // setter must raise it as well, or the old box would be returned.
    mutable bool mBoxStale = true;

public:
    qx2dLine() = default;
    qx2dLine(const qxTPoint2d<T>& s, const qxTPoint2d<T>& e) : mStart(s), mEnd(e) {}
    void SetStartPoint(const qxTPoint2d<T>& p) {
        mStart = p;
        mBoxStale = true;
    }
    void SetEndPoint(const qxTPoint2d<T>& p) {
        mEnd = p;
        mBoxStale = true;
    }
    QX_2D_ACCEPT QX_2D_QUERIES void Reverse() override;
};

// Runs from its start angle through a signed sweep. A reversed one keeps its data and is read backwards; ask
// IsClockwise for the direction. It reports the very end points that it was given.
template<class T> class qx2dArc : public qx2dGeometry<T> {
    qxTPoint2d<T> mCenter;
    // A start of -90 degrees is outside its range and has to be given as 270. The sweep carries
    // the direction in its sign, hence the range on both sides of zero.
    qxRangedValue<T> mRadius{0, qxTraits<T>::Huge}, mStartAngle{0, 360}, mSweepAngle{-360, 360};
    // Each cached value has its own flag, so end points can count as current while the box is
    // still to be measured.
    mutable qxTPoint2d<T> mStart;
    mutable bool mStartStale = true;
    mutable qxTPoint2d<T> mEnd;
    mutable bool mEndStale = true;
    mutable qx2dBoundingBox<T> mBox;
    mutable bool mBoxStale = true;
    // The stored angles stay as they are when this is set. With a stored start of 0 and sweep of
    // 90, a reversed arc runs from 90 back to 0: GetStoredSweepAngle still gives 90, while the
    // traversed sweep is -90 and IsClockwise becomes true.
    bool mReversed = false;

public:
    qx2dArc() { FillCaches(); }
    qx2dArc(const qxTPoint2d<T>& c, T radius, T startDeg, T sweepDeg) { Set(c, radius, startDeg, sweepDeg); }
    qx2dArc(const qxTPoint2d<T>& c, T radius, T startDeg, T sweepDeg, const qxTPoint2d<T>& expectedStart,
            const qxTPoint2d<T>& expectedEnd);
    qx2dArc(const qxTPoint2d<T>& c, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, bool clockwise);
    qx2dArc(const qx2dArc&); // checks the three ranges again
    // Assignment takes over the caches together with their flags, so the two stay in step.
    qx2dArc& operator=(const qx2dArc&) = default;
    void Set(const qxTPoint2d<T>& c, T radius, T startDeg, T sweepDeg);
    const qxTPoint2d<T>& GetCenter() const { return mCenter; }
    T GetRadius() const { return mRadius.Get(); }
    T GetStartAngle() const;
    T GetSweepAngle() const; // as traversed
    T GetStoredStartAngle() const { return mStartAngle.Get(); }
    T GetStoredSweepAngle() const { return mSweepAngle.Get(); }
    bool IsReversed() const { return mReversed; }
    // A sweep of zero reports false.
    virtual bool IsClockwise() const { return GetSweepAngle() < 0; }
    QX_2D_ACCEPT QX_2D_QUERIES void Reverse() override;

private:
    qxTPoint2d<T> PointAt(T angleDeg) const;
    // The center, the radius and the angles each affect the ends and the box, so the three flags
    // are raised together.
    void MarkStale() { mStartStale = mEndStale = mBoxStale = true; }
    void FillCaches() const; // so that threads only read
};

template<class T> class qx2dPolyLine : public qx2dGeometry<T> {
    std::vector<qxTPoint2d<T>> mPoints;
    // GetPoints() lets callers edit the vector directly, and no flag could notice that. The box
    // therefore has to be checked against mPoints on each query. The copy constructor starts it
    // empty; moves and assignments carry it along.
    mutable qx2dBoundingBox<T> mBox;

public:
    qx2dPolyLine() = default;
    explicit qx2dPolyLine(std::vector<qxTPoint2d<T>> p) : mPoints(std::move(p)) {}
    qx2dPolyLine(const qx2dPolyLine& o) : qx2dGeometry<T>(o), mPoints(o.mPoints) {}
    qx2dPolyLine(qx2dPolyLine&&) noexcept = default;
    qx2dPolyLine& operator=(const qx2dPolyLine&) = default;
    qx2dPolyLine& operator=(qx2dPolyLine&&) noexcept = default;
    std::vector<qxTPoint2d<T>>& GetPoints() { return mPoints; }
    const std::vector<qxTPoint2d<T>>& GetPoints() const { return mPoints; }
    void AddPointIfDistinct(const qxTPoint2d<T>&);
    using LineIterator = qxLineContainerConstIteratorConvertor<qxTPoint2d<T>, qx2dLine<T>>;
    // These are built from vector iterators, so an edit that reallocates mPoints invalidates them.
    LineIterator LinesBegin() const { return {mPoints, mPoints.begin()}; }
    LineIterator LinesEnd() const { return {mPoints, mPoints.end()}; }
    bool IsClosed() const; // exactly
    void Close();
    // Makes a point of a closed polyline its first.
    void SetBegin(typename std::vector<qxTPoint2d<T>>::iterator position);
    // Returns the position of the point that followed.
    typename std::vector<qxTPoint2d<T>>::iterator
    RemovePoint(typename std::vector<qxTPoint2d<T>>::iterator position);
    void RemovePoint(std::size_t index);
    static std::vector<qx2dPolyLine> CopyDeep(const std::vector<qx2dPolyLine>&);
    QX_2D_ACCEPT QX_2D_QUERIES void Reverse() override;
};

template<class T> class qx2dContour : public qx2dGeometry<T> {
public:
    using Elements = std::list<misc::qxAutoPointer<qx2dGeometry<T>>>;
    qx2dContour() = default;
    explicit qx2dContour(const qx2dPolyLine<T>&); // a line for each segment; one point gives a point
    qx2dContour(const qx2dContour&);              // clones every element, copies box and flag
    qx2dContour(
        const qx2dContour&,
        qxGeometryCopy::qx2dGeometryCopyVisitor<T, misc::qxAutoPointer>&); // clones, box empty and stale
    qx2dContour(qx2dContour&&) noexcept = default;        // element identity kept: sort, vector growth
    // After a = b, an element changed through a is changed in b too. Construct a new contour from
    // b when the two must be independent.
    qx2dContour& operator=(const qx2dContour&) = default; // SHARES the element pointers
    qx2dContour& operator=(qx2dContour&&) noexcept = default;
    const Elements& GetElements() const { return mElements; }
    Elements& EditElements() {
        // Fetch the list again for each round of edits. A box query clears the flag, so later
        // edits through a reference kept from before would go unnoticed. The flag doesn't see a
        // change made inside an element either; calling this afterwards raises it.
        mBoxStale = true;
        return mElements;
    } // every list edit goes through here
    // Stores the caller's pointer and clones nothing, so the caller and the contour refer to the
    // same element.
    void AddGeometry(const misc::qxAutoPointer<qx2dGeometry<T>>& e) { EditElements().push_back(e); }
    void AppendContour(const qx2dContour&); // shares
    virtual bool IsClosed() const;
    bool IsClosed(T tolerance) const;
    static std::vector<qx2dContour> CopyDeep(const std::vector<qx2dContour>&);
    QX_2D_ACCEPT QX_2D_QUERIES void Reverse() override;

private:
    Elements mElements;
    mutable qx2dBoundingBox<T> mBox;
    mutable bool mBoxStale = true;
};

#undef QX_2D_ACCEPT
#undef QX_2D_QUERIES

// Lists the classes that have members declared here but not defined in the class body. A new class
// of that sort must be added. With an empty PREFIX the same list becomes the instantiation itself,
// so the macro stays defined after this header.
#define QX_2D_ELEMENTS(PREFIX, T)                                                                            \
    PREFIX template class qx2dPoint<T>;                                                                      \
    PREFIX template class qx2dLine<T>;                                                                       \
    PREFIX template class qx2dArc<T>;                                                                        \
    PREFIX template class qx2dPolyLine<T>;                                                                   \
    PREFIX template class qx2dContour<T>;
// Only these two scalar types are covered. Another one would compile against the declarations but
// find no code for the out-of-line members at link time.
QX_2D_ELEMENTS(extern, float)
QX_2D_ELEMENTS(extern, double)

} // namespace cadcam
using cadcam::qx2dArc;
using cadcam::qx2dContour;
using cadcam::qx2dCurve;
using cadcam::qx2dGeometry;
using cadcam::qx2dLine;
using cadcam::qx2dPoint;
using cadcam::qx2dPolyLine;
using cadcam::qxRangedValue;
