#pragma once
#include "geometry/mesh/qx3dShape.h"
#include "misc/src/qxBOBasicTypes.h"

namespace cadcam {

// Writes 3d shapes, each as a tag for its kind and its fields. The stream must outlive the writer.
template<class T> class qxBO3dShape {
public:
    explicit qxBO3dShape(misc::qxBinOutputStream& stream);

    // Calls the operation for the shape's kind.
    void WriteTaggedShape(const qx3dShape<T>&);

    void WritePoint(const qx3dPoint<T>&);
    void WriteBox(const qxBox<T>&);
    void WriteCylinder(const qxCylinder<T>&);
    void WriteCone(const qxCone<T>&);
    void WriteClosedTorus(const qxClosedTorus<T>&);
    void WriteTruncatedCone(const qxTruncatedCone<T>&);

private:
    class qxBinShapeWriter;

    misc::qxBOBasicTypes mWriter;
};

extern template class qxBO3dShape<float>;
extern template class qxBO3dShape<double>;

} // namespace cadcam
using cadcam::qxBO3dShape;
