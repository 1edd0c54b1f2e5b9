#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// An outline that shares no element with any other, also after an assignment. Its boxes are computed already,
// so that several threads may read it at once.
template<class T> class qxOwnContour {
public:
    qxOwnContour() : qxOwnContour(qx2dContour<T>()) {}
    explicit qxOwnContour(const qx2dContour<T>&);
    qxOwnContour(const qxOwnContour& other) : qxOwnContour(other.mContour) {}
    qxOwnContour(qxOwnContour&&) noexcept = default;
    qxOwnContour& operator=(qxOwnContour other) noexcept {
        mContour = std::move(other.mContour);
        return *this;
    }

    void Scale(double factor);
    const qx2dContour<T>& Get() const { return mContour; }

private:
    qx2dContour<T> mContour;
};

template<class T> qx2dContour<T> ScaleContour(const qx2dContour<T>&, double factor);

extern template class qxOwnContour<float>;
extern template class qxOwnContour<double>;

} // namespace cadcam
