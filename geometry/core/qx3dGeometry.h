/*
 * Declares the spatial elements, built like their plane counterparts but under a wider base that
 * shapes and meshes share. There are therefore two levels of visitor: one sees any object, the
 * other tells the kinds of geometry apart. Lines, arcs and contours guard their cached box with a
 * flag, while points and polylines have none. An arc keeps its data as given and is read backwards
 * when reversed. Contours clone their elements when copy-constructed but share them when assigned.
 */
#pragma once
#include "geometry/core/qx2dGeometry.h"
namespace cadcam {
template<class T> class qx3dObject {
public: // base of 3d geometry, shapes and meshes
    // Both overloads take the same visitor type, unlike the geometry level, which has a separate
    // type for const access.
    virtual void AcceptVisitor(qx3dObjectVisitor<T>&) = 0;
    virtual void AcceptVisitor(qx3dObjectVisitor<T>&) const = 0;
    virtual const qx3dBoundingBox<T>& GetBoundingBox() const = 0;
    virtual ~qx3dObject() = default;
};

template<class T> class qx3dGeometry : public qx3dObject<T> {
public:
    // Here *this is a plain qx3dGeometry, so an object visitor learns only that it has met
    // geometry. To tell a line from an arc, it has to send a geometry visitor through the other
    // overloads.
    void AcceptVisitor(qx3dObjectVisitor<T>& v) override { v.Visit(*this); }
    void AcceptVisitor(qx3dObjectVisitor<T>& v) const override { v.Visit(*this); }
    virtual void AcceptVisitor(qx3dGeometryVisitor<T>&) = 0;
    virtual void AcceptVisitor(qx3dGeometryConstVisitor<T>&) const = 0;
    virtual const qxTPoint3d<T>& GetStartPoint() const = 0;
    virtual const qxTPoint3d<T>& GetEndPoint() const = 0;
    virtual bool IsValid(T tolerance) const = 0;
    virtual T GetLength() const = 0;
    // Element kinds without an override throw when reversed; among those below these are the point
    // and the helix.
    virtual void Reverse() { throw misc::qxException(0, "Not implemented"); }
};

// The using line is needed because overriding some AcceptVisitor overloads in a class hides the
// inherited ones; without it, a concrete element couldn't be given an object visitor directly. The
// bodies have to be expanded per class so that *this has the concrete type.
#define QX_3D_ACCEPT                                                                                         \
    using qx3dGeometry<T>::AcceptVisitor;                                                                    \
    void AcceptVisitor(qx3dGeometryVisitor<T>& v) override {                                                 \
        v.Visit(*this);                                                                                      \
    }                                                                                                        \
    void AcceptVisitor(qx3dGeometryConstVisitor<T>& v) const override {                                      \
        v.Visit(*this);                                                                                      \
    }
#define QX_3D_QUERIES                                                                                        \
    const qx3dBoundingBox<T>& GetBoundingBox() const override;                                               \
    const qxTPoint3d<T>& GetStartPoint() const override;                                                     \
    const qxTPoint3d<T>& GetEndPoint() const override;                                                       \
    bool IsValid(T) const override;                                                                          \
    T GetLength() const override;

template<class T> class qx3dPoint : public qx3dGeometry<T> {
    qxTPoint3d<T> mPoint;
    // SetPoint, Normalize and assignment leave this box alone, which works because GetBoundingBox
    // builds a fresh one from mPoint on each call.
    mutable qx3dBoundingBox<T> mBox;

public:
    qx3dPoint() = default;
    explicit qx3dPoint(const qxTPoint3d<T>& p) : mPoint(p) {}
    qx3dPoint(T x, T y, T z) : mPoint(x, y, z) {}
    qx3dPoint(const qx3dPoint& o) : qx3dGeometry<T>(o), mPoint(o.mPoint) {}
    qx3dPoint& operator=(const qx3dPoint& o) {
        mPoint = o.mPoint;
        return *this;
    }
    const qxTPoint3d<T>& GetPoint() const { return mPoint; }
    void SetPoint(const qxTPoint3d<T>& p) { mPoint = p; }
    // Changes this point and returns a copy of it, so chained calls act on the copy and not on
    // this object.
    qx3dPoint Normalize() {
        mPoint.Normalize();
        return *this;
    }
    // Normalizes a temporary copy, so it can be const and leaves this point as it was.
    qx3dPoint GetNormalized() const { return qx3dPoint(*this).Normalize(); }
    QX_3D_ACCEPT QX_3D_QUERIES
};
template<class T> class qx3dLine : public qx3dGeometry<T> {
    qxTPoint3d<T> mStart, mEnd;
    mutable qx3dBoundingBox<T> mBox;
    // Starts true, and both setters raise it again. Reverse doesn't need to, as it only swaps the
    // ends.
    mutable bool mBoxStale = true;

public:
    qx3dLine() = default;
    qx3dLine(const qxTPoint3d<T>& s, const qxTPoint3d<T>& e) : mStart(s), mEnd(e) {}
    void SetStartPoint(const qxTPoint3d<T>& p) {
        mStart = p;
        mBoxStale = true;
    }
    void SetEndPoint(const qxTPoint3d<T>& p) {
        mEnd = p;
        mBoxStale = true;
    }
    QX_3D_ACCEPT QX_3D_QUERIES void Reverse() override;
};
template<class T> class qx3dArc : public qx3dGeometry<T> {
    // The vectors run from the center to the two ends. The normal picks which way round the arc
    // goes and may have any length except zero, because the box calculation normalizes it.
    qxTPoint3d<T> mCenter, mStartVector, mEndVector, mNormal;
    mutable qx3dBoundingBox<T> mBox;
    mutable bool mBoxStale = true;
    // Holds the point given to the constructor, which can differ from center plus vector by up to
    // the tolerance. Reverse swaps it with mEnd, flags included.
    mutable qxTPoint3d<T> mStart;
    mutable bool mStartStale = true;
    mutable qxTPoint3d<T> mEnd;
    mutable bool mEndStale = true;
    // Reversing flips this and leaves the four vectors above alone.
    bool mReversed = false;

public:
    // Throws if the vectors differ in length by more than the tolerance, or if a point lies
    // farther than that from center plus vector. A very small tolerance is raised to suit the size
    // of the coordinates.
    qx3dArc(const qxTPoint3d<T>& center, const qxTPoint3d<T>& startVector, const qxTPoint3d<T>& endVector,
            const qxTPoint3d<T>& normal, const qxTPoint3d<T>& startPoint, const qxTPoint3d<T>& endPoint,
            T tolerance);
    const qxTPoint3d<T>& GetCenter() const { return mCenter; }
    // This getter and the next two return the stored data, whatever the direction. Combine them
    // with IsReversed, or use the end points and the sweep, which follow the traversal.
    const qxTPoint3d<T>& GetStartVector() const { return mStartVector; }
    const qxTPoint3d<T>& GetEndVector() const { return mEndVector; }
    const qxTPoint3d<T>& GetNormal() const { return mNormal; }
    bool IsReversed() const { return mReversed; }
    // Runs from 0 to 360 and is never negative; the direction lies in the normal.
    T GetSweepAngleDeg() const;
    QX_3D_ACCEPT QX_3D_QUERIES void Reverse() override;

private:
    // As traversed.
    const qxTPoint3d<T>& StartVector() const { return mReversed ? mEndVector : mStartVector; }
    const qxTPoint3d<T>& EndVector() const { return mReversed ? mStartVector : mEndVector; }
    // Returned by value because the negated normal isn't stored anywhere. Reversal swaps the
    // vectors and negates the normal together; doing just one of these would turn a sweep of 90
    // degrees into 270.
    qxTPoint3d<T> Normal() const { return mNormal * T(mReversed ? -1 : 1); }
};
template<class T> class qx3dHelix : public qx3dGeometry<T> {
    qxTPoint3d<T> mCenter, mStartVector, mAxis;
    T mSweepDeg{}, mHeight{};
    mutable qx3dBoundingBox<T> mBox;
    mutable bool mBoxStale = true;
    // Computed once in the constructor and kept without flags, as there are no setters that could
    // outdate them.
    qxTPoint3d<T> mStart, mEnd;

public:
    // The axis may have any length except zero, since it is normalized before use. The height is
    // measured along it, so the end lies that far from the start in the axis direction.
    qx3dHelix(const qxTPoint3d<T>& center, const qxTPoint3d<T>& startVector, const qxTPoint3d<T>& axis,
              T sweepDeg, T height);
    const qxTPoint3d<T>& GetCenter() const { return mCenter; }
    const qxTPoint3d<T>& GetStartVector() const { return mStartVector; }
    const qxTPoint3d<T>& GetAxis() const { return mAxis; }
    T GetSweepAngleDeg() const { return mSweepDeg; }
    T GetHeight() const { return mHeight; }
    // GetLength calls this, so an override affects the length as well.
    virtual T GetPitch() const;
    QX_3D_ACCEPT QX_3D_QUERIES
};
template<class T> class qx3dPolyLine : public qx3dGeometry<T> {
    std::vector<qxTPoint3d<T>> mPoints;
    // Has no flag because GetPoints() allows edits that the class can't see; the box is computed
    // from the points on each query. The copy constructor leaves it empty.
    mutable qx3dBoundingBox<T> mBox;

public:
    qx3dPolyLine() = default;
    explicit qx3dPolyLine(std::vector<qxTPoint3d<T>> p) : mPoints(std::move(p)) {}
    qx3dPolyLine(const qx3dPolyLine& o) : qx3dGeometry<T>(o), mPoints(o.mPoints) {}
    qx3dPolyLine(qx3dPolyLine&&) noexcept = default;
    qx3dPolyLine& operator=(const qx3dPolyLine&) = default;
    qx3dPolyLine& operator=(qx3dPolyLine&&) noexcept = default;
    using LineIterator = qxLineContainerConstIteratorConvertor<qxTPoint3d<T>, qx3dLine<T>>;
    // An edit that reallocates mPoints invalidates the vector iterators these are built from.
    LineIterator GetLinesBegin() const { return {mPoints, mPoints.begin()}; }
    LineIterator GetLinesEnd() const { return {mPoints, mPoints.end()}; }
    std::vector<qxTPoint3d<T>>& GetPoints() { return mPoints; }
    const std::vector<qxTPoint3d<T>>& GetPoints() const { return mPoints; }
    void AddPoint(const qxTPoint3d<T>&); // unless it coincides with the last one
    bool IsClosed() const;
    void Close();
    // Makes a point of a closed polyline its first.
    void SetBegin(typename std::vector<qxTPoint3d<T>>::iterator position);
    // Only makes room; the number of points stays the same. It can move the storage, so fetch
    // iterators afterwards.
    void Reserve(std::uint64_t count) { mPoints.reserve(count); }
    static std::vector<qx3dPolyLine> CopyDeep(const std::vector<qx3dPolyLine>&);
    QX_3D_ACCEPT QX_3D_QUERIES void Reverse() override;
};
template<class T> class qx3dContour : public qx3dGeometry<T> {
public:
    using Elements = std::list<misc::qxAutoPointer<qx3dGeometry<T>>>;
    qx3dContour() = default;
    explicit qx3dContour(const qx3dPolyLine<T>&); // a line for each segment; one point gives a point
    // Clones each element and takes over the box with its flag. The overload with a visitor clones
    // through that visitor and starts with a stale box.
    qx3dContour(const qx3dContour&);
    qx3dContour(const qx3dContour&, qxGeometryCopy::qx3dGeometryCopyVisitor<T, misc::qxAutoPointer>&);
    // A growing std::vector moves its items only if the move can't throw, and otherwise copies
    // them. Without noexcept, growth would clone the elements, and pointers held elsewhere would
    // no longer refer to those in the contour.
    qx3dContour(qx3dContour&&) noexcept = default;
    // Copies the list of pointers, so both contours then refer to the same elements.
    qx3dContour& operator=(const qx3dContour&) = default;
    qx3dContour& operator=(qx3dContour&&) noexcept = default;
    const Elements& GetElements() const { return mElements; }
    Elements& EditElements() {
        // Raised before the list is handed out, so edit first and ask for the box afterwards.
        // After changing an element through its pointer, call this too, as the flag can't see that
        // change.
        mBoxStale = true;
        return mElements;
    }
    void AddGeometry(const misc::qxAutoPointer<qx3dGeometry<T>>& e) { EditElements().push_back(e); }
    // Assigning one vector of contours to another may use operator= on items that already exist,
    // which shares elements, so plain vector assignment is no substitute for copying them one by
    // one.
    static std::vector<qx3dContour> CopyDeep(const std::vector<qx3dContour>&);
    QX_3D_ACCEPT QX_3D_QUERIES void Reverse() override;

private:
    Elements mElements;
    mutable qx3dBoundingBox<T> mBox;
    mutable bool mBoxStale = true;
};

// Splits into pieces of equal length, none longer than the step.
template<class T> qx3dPolyLine<T> qxSubdivideLine(const qx3dGeometry<T>& line, T maxStep);
// Cuts each segment separately, so the corners of the polyline are kept and the piece length can
// differ from one segment to the next.
template<class T> qx3dPolyLine<T> qxSubdividePolyLine(const qx3dPolyLine<T>& polyLine, T maxStep);

#undef QX_3D_ACCEPT
#undef QX_3D_QUERIES

// Names the two functions besides the classes, since their bodies aren't in this header either. A
// new out-of-line template has to be added here to be usable from other code. The macro stays
// defined so that it can be expanded again with an empty prefix.
#define QX_3D_ELEMENTS(PREFIX, T)                                                                            \
    PREFIX template class qx3dPoint<T>;                                                                      \
    PREFIX template class qx3dLine<T>;                                                                       \
    PREFIX template class qx3dArc<T>;                                                                        \
    PREFIX template class qx3dHelix<T>;                                                                      \
    PREFIX template class qx3dPolyLine<T>;                                                                   \
    PREFIX template class qx3dContour<T>;                                                                    \
    PREFIX template qx3dPolyLine<T> qxSubdivideLine(const qx3dGeometry<T>&, T);                              \
    PREFIX template qx3dPolyLine<T> qxSubdividePolyLine(const qx3dPolyLine<T>&, T);
// As in the plane, only float and double are provided.
QX_3D_ELEMENTS(extern, float)
QX_3D_ELEMENTS(extern, double)

} // namespace cadcam
using cadcam::qx3dArc;
using cadcam::qx3dContour;
using cadcam::qx3dGeometry;
using cadcam::qx3dHelix;
using cadcam::qx3dLine;
using cadcam::qx3dObject;
using cadcam::qx3dPoint;
using cadcam::qx3dPolyLine;
