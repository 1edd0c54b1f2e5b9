/*
 * Turns the solid definition of one tool part into collision primitives. Convert sends a Converter
 * through the definition, whose overload of Handle for the kind at hand fills the result: a mesh
 * becomes a single primitive, a body of revolution is taken apart along its profile.
 */
#include "collision/conversion/Solid2PrimitiveConverter.h"

#include "collision/conversion/qxContour2PrimitiveConversion.h"
#include "geometry/core/qxGeometryUtils.h"
#include "tools/qxSolidDefinitionVisitors.h"

namespace cc {

namespace {

// The base class calls Handle with the definition in its own type. The two plain overloads win for
// the kinds they name, and the template takes the others, so a new kind compiles but throws until
// it gets an overload.
class Converter : public cadcam::qxEachSolidDefinition<Converter, double> {
public:
    qxPrimitiveVector result;

    Converter(double height, const qxTolerance& tolerance, const qxCollMesh::ObjectPtr& obstacle)
        : result(tolerance), mHeight(height), mObstacle(obstacle) {}

    void Handle(const cadcam::qxMeshSolidDefinition<double>& solid) {
        if (solid.GetMesh().GetPoints().empty()) return;
        result.PushBack(
            std::make_unique<qxCollMesh>(solid.GetMesh(), mHeight, result.GetTolerance(), mObstacle, 0));
    }

    void Handle(const cadcam::qxRevolvedSolidDefinition<double>& solid) {
        const double tolerance = result.GetTolerance().GetValue();
        // Profiles with arcs keep them and can become round primitives; others take the simpler
        // way over a polyline.
        if (cadcam::qxGeometryUtils::HasArc(solid.GetContour()))
            qxContour2PrimitiveConversion::ConvertContour(solid.GetContour(), mHeight, 0, result, tolerance,
                                                          true);
        else
            qxContour2PrimitiveConversion::ConvertPolyLine(solid.GetProfilePolyline(), mHeight, 0, result,
                                                           tolerance, true);
    }

    template<class Other> [[noreturn]] void Handle(const Other&) {
        throw misc::qxException(0, "cc::Solid2PrimitiveConverter::Visit: Not implemented");
    }

private:
    double mHeight;
    // Only a reference, so the pointer has to outlive the converter. That holds in Convert, where
    // both last for the call.
    const qxCollMesh::ObjectPtr& mObstacle;
};

} // namespace

qxPrimitiveVector Solid2PrimitiveConverter::Convert(const cadcam::qxSolidDefinition<double>& solid,
                                                    double height, const qxTolerance& tolerance,
                                                    const qxCollMesh::ObjectPtr& obstacle) {
    Converter converter(height, tolerance, obstacle);
    solid.Accept(converter);
    // A member isn't moved by a plain return, so without the move the whole vector would have to
    // be copied.
    return std::move(converter.result);
}

} // namespace cc
