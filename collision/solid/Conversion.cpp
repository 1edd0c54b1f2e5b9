/*
 * Turns CAD geometry, shapes and meshes into named solid objects for collision tests.
 * ConvertObject sends a visitor into the object; shapes and meshes are built there, while 3d
 * geometry goes on to ConvertGeometry and a second visitor that finds its exact kind. Each visitor
 * leaves its result in a public member, which is read after AcceptVisitor returns. All paths end
 * in MakeSolidObject, and kinds without a conversion throw.
 */
#include "collision/solid/Conversion.h"

namespace solid {
namespace {

// Passed as the first exception argument, where the other errors here pass 0, so a handler can
// tell empty input from unsupported input.
constexpr std::uint32_t EmptyMesh = 10000, Empty2dPolyLine = 10001, Empty3dPolyLine = 10003;

[[noreturn]] void ThrowNotImplemented() {
    throw misc::qxException(0, "[SolidObjectCreator]: Geometry objects not implemented yet");
}

// Puts 2d points into the plane z = 0, so that both creators can use the same 3d calls.
cadcam::qxTPoint3d<double> Lift(const cadcam::qxTPoint2d<double>& p) {
    return {p.x, p.y, 0};
}

ShapePtr MakeSegment(const cadcam::qxTPoint3d<double>& start, const cadcam::qxTPoint3d<double>& end) {
    return MakeShape(DT_NewLineSegment(start.Data(), end.Data()));
}

// The using declaration keeps the base class's other Visit overloads visible, which the overrides
// would otherwise hide.
class qxCollSolid2dGeometryCreator : public cadcam::qx2dGeometryConstVisitor<double> {
public:
    using qx2dGeometryConstVisitor::Visit;
    void Visit(const cadcam::qx2dCurve<double>&) override { ThrowNotImplemented(); }
    void Visit(const cadcam::qx2dContour<double>&) override { ThrowNotImplemented(); }
    void Visit(const cadcam::qx2dArc<double>&) override { ThrowNotImplemented(); }
    void Visit(const cadcam::qx2dPolyLine<double>& line) override {
        // Has to come before the shape is built, so that BuildPolyLineShape isn't given an empty
        // list. A single point passes here, while a 3d polyline needs two.
        CheckIsConvertible(line);
        std::vector<cadcam::qxTPoint3d<double>> points;
        for (const auto& p : line.GetPoints()) points.push_back(Lift(p));
        shape = BuildPolyLineShape(points);
    }
    void Visit(const cadcam::qx2dLine<double>& line) override {
        shape = MakeSegment(Lift(line.GetStartPoint()), Lift(line.GetEndPoint()));
    }
    void Visit(const cadcam::qx2dPoint<double>& point) override {
        // The lifted point is a temporary that lives until the end of this whole expression, so
        // its data stays valid during the call.
        shape = MakeShape(DT_NewPoint(Lift(point.GetPoint()).Data()));
    }
    ShapePtr shape;
};

class qxCollSolid3dGeometryCreator : public cadcam::qx3dGeometryConstVisitor<double> {
public:
    using qx3dGeometryConstVisitor::Visit;
    void Visit(const cadcam::qx3dContour<double>&) override { ThrowNotImplemented(); }
    void Visit(const cadcam::qx3dHelix<double>&) override { ThrowNotImplemented(); }
    void Visit(const cadcam::qx3dArc<double>&) override { ThrowNotImplemented(); }
    void Visit(const cadcam::qx3dPolyLine<double>& line) override {
        CheckIsConvertible(line);
        shape = BuildPolyLineShape(line.GetPoints());
    }
    void Visit(const cadcam::qx3dLine<double>& line) override {
        shape = MakeSegment(line.GetStartPoint(), line.GetEndPoint());
    }
    void Visit(const cadcam::qx3dPoint<double>& point) override {
        shape = MakeShape(DT_NewPoint(point.GetPoint().Data()));
    }
    ShapePtr shape;
};

// Keeps references to the matrix and the name, so it must not outlive the arguments of
// ConvertObject. The creation matrix is used for meshes only: shapes get the placement that
// BuildShape returns, and geometry a default-constructed matrix.
class qxCollSolidObjectCreator : public cadcam::qx3dObjectVisitor<double> {
public:
    qxCollSolidObjectCreator(const Matrix4d& creationMatrix, const misc::qxstring& name)
        : mCreationMatrix(creationMatrix), mName(name) {}

    using qx3dObjectVisitor::Visit;
    void Visit(const cadcam::qx3dShape<double>& source) override {
        const PlacedShape placed = BuildShape(source);
        result = MakeSolidObject(placed.shape, mName, placed.placement);
    }
    void Visit(const cadcam::qxTMesh<double>& mesh) override {
        if (mesh.GetTriangles().empty())
            throw misc::qxException(EmptyMesh, "An empty mesh was passed for cadcam to solid conversion");
        result = MakeSolidObject(BuildMeshShape(mesh), mName, mCreationMatrix);
    }
    void Visit(const cadcam::qxTOrderedPntCloud<double>&) override {
        throw misc::qxException(0, "[qxCollSolidConverter]: qxTOrderedPntCloud not implemented yet");
    }
    void Visit(const cadcam::qx3dGeometry<double>& geometry) override {
        // Only the broad category is known at this point, so the geometry is visited once more to
        // find out whether it is a line, a point or something else.
        result = ConvertGeometry(geometry, mName);
    }

    ObjectPtr result;

private:
    const Matrix4d& mCreationMatrix;
    const misc::qxstring& mName;
};

// Creator needs a default constructor and a shape member that its Visit methods fill. An exception
// from a Visit passes straight through, before any solid object is made.
template<class Creator, class Geometry>
ObjectPtr ConvertWith(const Geometry& geometry, const misc::qxstring& name) {
    Creator creator;
    geometry.AcceptVisitor(creator);
    return MakeSolidObject(creator.shape, name, Matrix4d());
}

} // namespace

void CheckIsConvertible(const cadcam::qx2dPolyLine<double>& line) {
    if (line.GetPoints().empty())
        throw misc::qxException(Empty2dPolyLine,
                                "An empty 2d polyline was passed for cadcam to solid conversion");
}

void CheckIsConvertible(const cadcam::qx3dPolyLine<double>& line) {
    // One point is rejected along with none and gets the same code and message, since a single
    // point makes no segment.
    if (line.GetPoints().size() < 2)
        throw misc::qxException(Empty3dPolyLine,
                                "An empty 3d polyline was passed for cadcam to solid conversion");
}

ObjectPtr MakeSolidObject(const ShapePtr& shape, const misc::qxstring& name, const Matrix4d& shapePlacement) {
    auto* solid = new qxCollSolidObject(shape);
    // Takes over the new object before the setters run, so an exception from them doesn't leak it.
    // The raw pointer serves only for those calls.
    const ObjectPtr object(solid);
    solid->SetName(name);
    solid->SetShapePlacement(shapePlacement);
    return object;
}

ObjectPtr ConvertObject(const cadcam::qx3dObject<double>& object, const Matrix4d& creationMatrix,
                        const misc::qxstring& name) {
    qxCollSolidObjectCreator creator(creationMatrix, name);
    object.AcceptVisitor(creator);
    return creator.result;
}

ObjectPtr ConvertGeometry(const cadcam::qx3dGeometry<double>& geometry, const misc::qxstring& name) {
    return ConvertWith<qxCollSolid3dGeometryCreator>(geometry, name);
}

ObjectPtr ConvertGeometry(const cadcam::qx2dGeometry<double>& geometry, const misc::qxstring& name) {
    return ConvertWith<qxCollSolid2dGeometryCreator>(geometry, name);
}

} // namespace solid
