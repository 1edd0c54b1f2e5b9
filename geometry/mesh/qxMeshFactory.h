#pragma once
#include "geometry/mesh/qx3dShape.h"
#include "geometry/mesh/qxTMesh.h"

#include <list>

namespace cadcam {

template<class T> class qxTMeshBuilder;

// New meshes from simple descriptions, in the given units. Angles are in degrees. An axis is 0, 1 or 2 for x,
// y or z; around it, angles run from the axis that follows it towards the one after that.
template<class T> class qxMeshFactory {
public:
    using Point = qxTPoint3d<T>;
    using Points = std::vector<Point>;
    using MeshPtr = misc::qxAutoPointer<qxTMesh<T>>;
    using Silhouette = misc::qxAutoPointer<Points>;
    using PolyLinePtr = misc::qxAutoPointer<qx3dPolyLine<T>>;
    enum CapFlags : std::uint32_t { NoCaps = 0, StartCap = 1, EndCap = 2, BothCaps = 3 };

    // Faces along the axis when the angle grows, and against it otherwise.
    static MeshPtr CreateDiscSegment(std::int32_t units, const T& radius, T startAngle, T endAngle,
                                     std::uint32_t steps, const std::int32_t& axis);
    static MeshPtr CreateDisc(std::int32_t units, const T& radius, std::uint32_t steps,
                              const std::int32_t& axis, bool reverse);
    static MeshPtr CreateBox(const qx3dBoundingBox<T>& box, std::int32_t units);
    // The four upright walls.
    static MeshPtr CreateBoxSides(const qx3dBoundingBox<T>& box, T maxEdgeLength, std::int32_t units);
    static MeshPtr CreateExtrudedPolyline(const qx3dPolyLine<T>& polyline, const Point& direction,
                                          std::int32_t units, std::uint32_t steps);
    static MeshPtr CreateExtrudedLoop(const Points& points, const Point& startOffset, const Point& endOffset,
                                      std::int32_t units, std::uint32_t steps);
    static MeshPtr CreateExtrudedLoop(const Points& points, const Point& direction, std::int32_t units,
                                      std::uint32_t steps);
    static MeshPtr CreateShapeMesh(const qx3dShape<T>& shape, std::int32_t units, T tolerance);

    // The surface through a closed ring of silhouettes with equally many points. Caps join the first or last
    // points to the line that runs along the axis through the two coordinates. Faces outwards when the ring
    // runs counter-clockwise about the axis.
    static MeshPtr CreateFromSilhouettes(std::int32_t units, const std::vector<Silhouette>& silhouettes,
                                         bool flip, std::uint32_t caps, const std::int32_t& axis, T c1, T c2);
    static MeshPtr CreateFromSilhouettes(std::int32_t units, const std::list<PolyLinePtr>& silhouettes,
                                         bool flip, std::uint32_t caps, const std::int32_t& axis, T c1, T c2);
    static void ValidateSilhouttes(const std::vector<Silhouette>& silhouettes);

    // These take the first coordinate of the profile as height and the second as radius.
    static MeshPtr CreateRevolved(std::int32_t units, const qx2dPolyLine<T>& profile, const T& angleStep,
                                  bool flip, std::uint32_t caps, T c1, T c2, const std::int32_t& axis);
    // Mode 0 closes the segment along the axis; 1 moves the caps of less than half a turn towards the chord.
    static MeshPtr CreateRevolvedSegment(std::int32_t units, const qx2dPolyLine<T>& profile,
                                         const T& startAngle, const T& endAngle, const T& angleStep, T ox,
                                         T oy, T oz, bool flip, std::uint32_t caps, const std::int32_t& axis,
                                         std::int32_t mode);
    // These read the profile as qxRevolveProfileSrv does, and take the number of steps from the tolerance.
    // About y the mesh faces inwards. The shift is the first coordinate of the line that caps join.
    static MeshPtr CreateRevolvedProfile(std::int32_t units, const PolyLinePtr& profile, T tolerance,
                                         const std::int32_t& axis, bool shift);
    static MeshPtr CreateRevolvedProfile(std::int32_t units, const qx2dPolyLine<T>& profile, T tolerance,
                                         const std::int32_t& axis, bool shift);
    static MeshPtr CreateRevolvedProfile(std::int32_t units, const qx2dContour<T>& profile, T tolerance,
                                         const std::int32_t& axis, bool shift);
    // What a flat polygon encloses; the normal becomes the mesh's vertex normal.
    static MeshPtr CreatePlanarPolygon(const Points& polygon, const Point& normal, T tolerance,
                                       std::int32_t units);
    // See qxPlanarPolygonMesher.
    static MeshPtr CreatePolygonFaces(const std::vector<std::uint64_t>& outlineCounts,
                                      const std::vector<std::uint64_t>& cornerCounts,
                                      const std::vector<std::uint64_t>& pointIndices, const Points& points,
                                      const std::vector<std::uint64_t>& normalIndices, const Points& normals,
                                      std::int32_t units);
    // The prism over closed outlines with holes, from the height on along the shift.
    static MeshPtr CreateExtrudedContours(std::int32_t units, const std::vector<qx2dPolyLine<T>>& outlines,
                                          T height, const Point& shift);
    static MeshPtr CreateSphereMesh(std::int32_t units, const Point& center, T radius, T angleStep, bool flip,
                                    const std::int32_t& axis);

private:
    using Builder = qxTMeshBuilder<T>;
    static MeshPtr Weld(const Builder&, std::int32_t units);
    static void AddTriangleWithNormal(Builder&, const Point& p0, const Point& p1, const Point& p2);
    static void AddCapTriangle(const Point& apex, const Point& p, const Point& q, Builder&, bool keepOrder);
    static void AddSweptSegment(Builder&, const Point& a, const Point& b, const Point& from, const Point& to);
    template<class AddSegments>
    static MeshPtr Sweep(const Point& from, const Point& to, std::uint32_t steps, std::int32_t units,
                         const AddSegments&);
};

// The box around all meshes.
template<class T>
qx3dBoundingBox<T> GetMeshesBoundingBox(const std::vector<misc::qxAutoPointer<qxTMesh<T>>>&);

extern template class qxMeshFactory<float>;
extern template class qxMeshFactory<double>;

} // namespace cadcam
using cadcam::qxMeshFactory;
