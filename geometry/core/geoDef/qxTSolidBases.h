#pragma once
#include "geometry/core/geoDef/qxTGeometry.h"
#include "misc/src/qxException.h"

#include <array>

namespace geoDef {

constexpr double Pi = 3.141592653589793;

// Only a positive radius is ever taken over.
template<class T> class qxTSphereBase : public qxTBaseGeometry3d<T> {
public:
    explicit qxTSphereBase(T radius) { SetRadius(radius); }
    const T& GetRadius() const { return mRadius; }
    void SetRadius(T radius) {
        if (radius > 0) mRadius = radius;
    }
    T GetArea() const { return T(mRadius * (4 * Pi) * mRadius); }
    T GetVolume() const { return T(mRadius * (4 * Pi) * mRadius * mRadius / 3.0); }

private:
    T mRadius = 0;
};

template<class T> class qxTTorusBase : public qxTBaseGeometry3d<T> {
public:
    qxTTorusBase(T majorRadius, T minorRadius) : mMajorRadius(majorRadius), mMinorRadius(minorRadius) {}
    const T& GetMajorRadius() const { return mMajorRadius; }
    const T& GetMinorRadius() const { return mMinorRadius; }
    void SetMajorRadius(T radius) { mMajorRadius = radius; }
    void SetMinorRadius(T radius) { mMinorRadius = radius; }
    // Nobody asks for them, and callers may rely on the zeros.
    T GetArea() const { return 0; }
    T GetVolume() const { return 0; }

private:
    T mMajorRadius, mMinorRadius;
};

// Four values; what they mean depends on the kind of barrel.
template<class T> class TBarrelBase : public qxTBaseGeometry3d<T> {
public:
    TBarrelBase(T first, T second, T third, T fourth) : mValues{first, second, third, fourth} {}
    const T& GetValue(std::size_t index) const { return mValues.at(index); }

private:
    std::array<T, 4> mValues;
};

// Along the first axis, with its middle at the origin.
template<class T> class qxTSegmentBase : public qxTBaseGeometry2d<T> {
public:
    explicit qxTSegmentBase(T length) : mLength(length) {}
    const T& GetLength() const { return mLength; }
    void SetLength(T length) { mLength = length; }

private:
    T mLength;
};

// Of a segment, 1 is the end at the negative side; of an arc, 1 is the end and 2 the start.
enum CornerType : std::int32_t {};

template<class T, class CS>
class qxTSegment final : public qxTPlaced2d<qxTSegment<T, CS>, qxTSegmentBase<T>, T, CS> {
public:
    qxTSegment(const qxTSegmentBase<T>& base, const CS& system,
               const qxAttachedReferencePtr& attachedReference = {})
        : qxTSegment::qxTPlaced2d(base, system, attachedReference) {}
    typename CS::Vector GetCornerPoint(CornerType corner) const {
        if (corner != 1 && corner != 2) throw misc::qxException(0, u"Unknown Segment corner type.");
        return this->ToSpace((corner == 1 ? T(-0.5) : T(0.5)) * this->mBase.GetLength(), 0);
    }
};

} // namespace geoDef
