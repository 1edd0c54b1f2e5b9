/*
 * Converts each part of a tool by a visitor that picks the way by the kind of solid. Revolved
 * solids, and wires as their half section, become primitives and then shapes, with a mesh as the
 * fallback; extruded and mesh solids become meshes at once. Whatever comes out is moved by the
 * part's placement and collected in the visitor's result list, which is then appended to the list
 * of the part's group.
 */
#include "collision/conversion/qxGenericToolToShapesConverter.h"

#include "collision/conversion/qxCollGeoAdapterVisitor.h"
#include "collision/conversion/qxContour2PrimitiveConversion.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/mesh/qx3dObjectTransformation.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartMeshCreator.h"

namespace cc {
namespace {

// Serves for arc fitting, for the profile polyline and for meshes alike, and as the tolerance of
// the primitives it is taken in the units of the solid.
constexpr double Tolerance = 0.01;

// The half section of a wire. A finite one ends in a ball, if it is long enough.
cadcam::qx2dContour<double> BuildWireProfile(const cadcam::qxWireSolidDefinition<double>& wire) {
    using Point = cadcam::qxTPoint2d<double>;
    const double radius = wire.GetDiameter() / 2, length = wire.GetLength();
    // With diameter 4 the radius is 2, so a finite wire of length 10 gets a ball around (0, 2),
    // while one of length 1 is too short for it and ends flat.
    const bool isRound = !wire.IsInfinite() && radius <= length;
    cadcam::qx2dContour<double> profile;
    const auto add = [&profile](cadcam::qx2dGeometry<double>* element) {
        profile.AddGeometry(misc::qxAutoPointer<cadcam::qx2dGeometry<double>>(element));
    };
    if (isRound)
        add(new cadcam::qx2dArc<double>(Point(0, radius), radius, 270, 90));
    else
        add(new cadcam::qx2dLine<double>(Point(0, 0), Point(radius, 0)));
    // The profile starts on the axis at the bottom, goes outwards and up, and returns to the axis
    // at the top. This direction makes the side a rising element, which the conversion takes for
    // an outer side. If the ball already reaches the full length, there is no side to add.
    const Point side = profile.GetEndPoint();
    if (side.y < length) add(new cadcam::qx2dLine<double>(side, Point(radius, length)));
    add(new cadcam::qx2dLine<double>(profile.GetEndPoint(), Point(0, length)));
    return profile;
}

} // namespace

// Made for one solid and one placement: the visit fills the result, and the caller takes it
// afterwards.
template<class S, class T>
class qxGenericToolToShapesConverter::SolidDefinitionToShapesConverter
    : public cadcam::qxSolidDefinitionVisitorGetter<S> {
public:
    using Shapes = cadcam::qx3dShapeList<T>;

    explicit SolidDefinitionToShapesConverter(const cadcam::qxMatrix<double, 4, 4>& placement)
        : result(new Shapes), mPlacement(placement) {}

    void Visit(const cadcam::qxWireSolidDefinition<S>& wire) override {
        // Wrapped as a revolved solid in the wire's units, so that it shares the path and the mesh
        // fallback.
        ConvertRevolved({BuildWireProfile(wire), wire.GetUnits()});
    }
    void Visit(const cadcam::qxContourTurningSolidDefinition<S>&) override {
        cadcam::ThrowUnhandledSolid(cadcam::qxSolidKind::ContourTurning);
    }
    void Visit(const cadcam::qxTurningSolidDefinition<S>&) override {
        cadcam::ThrowUnhandledSolid(cadcam::qxSolidKind::Turning);
    }
    void Visit(const cadcam::qxMeshSolidDefinition<S>& solid) override {
        AddPlaced(*ConvertMesh(solid.GetMesh()));
    }
    void Visit(const cadcam::qxExtrudedSolidDefinition<S>& solid) override { AddPlaced(*MakeMesh(solid)); }
    void Visit(const cadcam::qxRevolvedSolidDefinition<S>& solid) override { ConvertRevolved(solid); }

    misc::qxAutoPointer<Shapes> result;

private:
    using MeshPtr = misc::qxAutoPointer<cadcam::qxTMesh<T>>;

    void AddPlaced(const cadcam::qx3dObject<T>& object) {
        result->Add(cadcam::qx3dObjectTransformation::Transform(object, mPlacement));
    }

    // Shapes are gathered in a local list first. If one primitive can't be converted, the shapes
    // made so far are dropped and a single mesh stands for the whole solid, so the two never mix.
    // Exceptions from MakePrimitives are not caught here, for example the one for a rising arc of
    // more than 180 degrees.
    void ConvertRevolved(const cadcam::qxRevolvedSolidDefinition<S>& solid) {
        qxPrimitiveVector primitives = MakePrimitives(solid);
        primitives.ConvertTruncatedPrimitives();
        Shapes shapes;
        try {
            qxCollGeoAdapterVisitor<T>::ConvertList(shapes, primitives);
        } catch (...) { // no shape for one of them
            shapes.Clear();
            shapes.Add(MakeMesh(solid));
        }
        for (const auto& shape : shapes) AddPlaced(*shape);
    }

    static qxPrimitiveVector MakePrimitives(const cadcam::qxRevolvedSolidDefinition<S>& solid) {
        qxPrimitiveVector primitives(qxTolerance(solid.GetUnits(), Tolerance));
        // A contour with arcs keeps them as they are. One without arcs goes in as a polyline, so
        // that the fitter can find arcs in it and fewer primitives may result.
        if (cadcam::qxGeometryUtils::HasArc(solid.GetContour()))
            qxContour2PrimitiveConversion::ConvertContour(solid.GetContour(), 0, 0, primitives, Tolerance,
                                                          true);
        else
            qxContour2PrimitiveConversion::ConvertPolyLine(solid.GetProfilePolyline(Tolerance), 0, 0,
                                                           primitives, Tolerance, true);
        // The placement of the part is applied later, to the finished shapes in AddPlaced.
        primitives.SetPosition({});
        return primitives;
    }

    // The creator works in the precision of the solid; ConvertMesh then brings the mesh to that of
    // the shapes.
    static MeshPtr MakeMesh(const cadcam::qxSolidDefinition<S>& solid) {
        cadcam::qxToolPartMeshCreator<S> creator(0, Tolerance);
        solid.Accept(creator);
        return ConvertMesh(creator.GetMesh());
    }

    static MeshPtr ConvertMesh(const cadcam::qxTMesh<S>& mesh) {
        const MeshPtr converted(new cadcam::qxTMesh<T>(mesh.GetUnits()));
        cadcam::qxMeshConverter::Convert(mesh, *converted);
        return converted;
    }

    // Held in the precision of the shapes, though the constructor receives it in double.
    cadcam::qxMatrix<T, 4, 4> mPlacement;
};

template<class T>
void qxGenericToolToShapesConverter::Convert(const cadcam::qxGenericTool& tool, ToolPartShapes<T>& shapes) {
    // Each entry needs both a solid definition and a placement, as both are dereferenced. If one
    // part throws, the shapes of the parts before it stay in the lists.
    const auto append = [](cadcam::qx3dShapeList<T>& list, const auto& entries) {
        for (const auto& entry : entries)
            list.Append(*ConvertSolidDefinition<T>(*entry.part->GetSolidDefinition(), *entry.placement));
    };
    append(shapes.cuttingParts, tool.GetCuttingParts());
    append(shapes.nonCuttingParts, tool.GetNonCuttingParts());
    append(shapes.arbors, tool.GetArbors());
    append(shapes.holders, tool.GetHolders());
}

template<class T>
misc::qxAutoPointer<cadcam::qx3dShapeList<T>>
qxGenericToolToShapesConverter::ConvertSolidDefinition(const cadcam::qxSolidDefinition<double>& solid,
                                                       const cadcam::qxMatrix<double, 4, 4>& placement) {
    SolidDefinitionToShapesConverter<double, T> converter(placement);
    solid.Accept(converter);
    return converter.result;
}

// The templates are defined in this source file, so other sources can link only to the precisions
// listed here. A further one needs its own line.
#define QX_PRECISION(T)                                                                                      \
    template void qxGenericToolToShapesConverter::Convert(const cadcam::qxGenericTool&, ToolPartShapes<T>&); \
    template misc::qxAutoPointer<cadcam::qx3dShapeList<T>>                                                   \
    qxGenericToolToShapesConverter::ConvertSolidDefinition(const cadcam::qxSolidDefinition<double>&,         \
                                                           const cadcam::qxMatrix<double, 4, 4>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cc
