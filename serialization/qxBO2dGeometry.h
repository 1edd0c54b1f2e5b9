#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "misc/src/qxBOBasicTypes.h"
#include "serialization/qxBIO2dGeometry.h"

namespace cadcam {

// Writes 2d geometry records. The stream must outlive the writer.
template<class T> class qxBO2dGeometry : public qxBIO2dGeometry {
public:
    explicit qxBO2dGeometry(misc::qxBinOutputStream& stream);
    virtual ~qxBO2dGeometry() = default;

    misc::qxBinOutputStream& operator<<(const qxTPoint2d<T>&);
    misc::qxBinOutputStream& operator<<(const qx2dGeometry<T>&);
    // For writers that have a class for curves; this one throws.
    virtual misc::qxBinOutputStream& WriteCurve(const qx2dCurve<T>&);

private:
    class qxBinGeom;

    misc::qxBinOutputStream& mStream;
    misc::qxBOBasicTypes mWriter;
};

extern template class qxBO2dGeometry<float>;
extern template class qxBO2dGeometry<double>;

} // namespace cadcam
using cadcam::qxBO2dGeometry;
