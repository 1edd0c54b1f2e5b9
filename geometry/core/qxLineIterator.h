#pragma once
#include "geometry/core/qxTPoint.h"

#include <string>
#include <vector>

namespace cadcam {

// Presents the consecutive points P of a polyline as lines L. The line belongs to the iterator and is rebuilt
// when it has moved.
template<class P, class L> class qxLineContainerConstIteratorConvertor {
public:
    using Position = typename std::vector<P>::const_iterator;

    // The end of n points is the last of them, so that n - 1 lines lie between begin and end.
    qxLineContainerConstIteratorConvertor(const std::vector<P>& points, Position position)
        : mPosition(position), mPoints(&points) {
        if (mPosition == points.end() && !points.empty()) --mPosition;
    }

    const L& operator*() const {
        if (mStale) {
            if (mPosition < mPoints->begin() || mPoints->end() - mPosition < 2) ThrowBadPointer();
            mLine = L(mPosition[0], mPosition[1]);
            mStale = false;
        }
        return mLine;
    }
    const L* operator->() const { return &**this; }
    qxLineContainerConstIteratorConvertor& operator++() {
        ++mPosition;
        mStale = true;
        return *this;
    }
    bool operator==(const qxLineContainerConstIteratorConvertor& other) const {
        return mPosition == other.mPosition;
    }

private:
    [[noreturn]] static void ThrowBadPointer() {
        using T = decltype(P::x);
        constexpr bool is3d = requires(P p) {
            p.z;
        };
        const std::string dimension = is3d ? "3d<" : "2d<", word = qxTraits<T>::Word;
        throw misc::qxException(
            0, misc::qxstring("cadcam::qxLineContainerConstIteratorConvertor<struct cadcam::qxTPoint" +
                              dimension + word + ">,class cadcam::qx" + (is3d ? "3dLine<" : "2dLine<") +
                              word + "> >::operator *: Dereference of bad pointer"));
    }

    Position mPosition;
    mutable bool mStale = true;
    mutable L mLine;
    const std::vector<P>* mPoints;
};

} // namespace cadcam
using cadcam::qxLineContainerConstIteratorConvertor;
