/*
 * Measures bodies so that tests can judge meshes without relying on the code that made them.
 * Volume and closedness are read from the triangles of a mesh. For convex bodies a reference
 * volume is computed from the bounding planes alone, with no mesh involved.
 */
#pragma once
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/mesh/qxTMesh.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

// What meshes and other bodies hold.
namespace bodies {

using Point = qxTPoint3d<double>;
using Plane = cadcam::qxTPlane<double>;

// Adds the signed tetrahedra between the origin and each triangle. Parts outside the body cancel
// only if the mesh is closed and wound one way; outward triangles give a positive sum.
template<class T> double GetVolume(const qxTMesh<T>& mesh) {
    double volume = 0;
    for (const auto& t : mesh.GetTriangles()) {
        // Points are widened to double, so meshes of float are summed without further loss.
        const auto corner = [&](int i) {
            const auto& p = mesh.GetPoints().at(t.point[i]);
            return Point(p.x, p.y, p.z);
        };
        volume += Dot(corner(0), Cross(corner(1), corner(2))) / 6;
    }
    return volume;
}

// Every edge is run through as often one way as the other.
template<class T> bool IsClosed(const qxTMesh<T>& mesh) {
    // Edges are matched by point index, so equal points with different indices count as a gap. An
    // edge from 2 to 5 adds 1 under the key (2, 5), and its neighbour's edge from 5 to 2 takes it
    // away again.
    std::map<std::pair<std::uint32_t, std::uint32_t>, int> edges;
    for (const auto& t : mesh.GetTriangles())
        for (int i = 0; i < 3; ++i) {
            const std::uint32_t a = t.point[i], b = t.point[(i + 1) % 3];
            edges[std::minmax(a, b)] += a < b ? 1 : -1;
        }
    // An empty mesh does not count as closed.
    return !mesh.GetTriangles().empty() &&
           std::ranges::all_of(edges, [](const auto& edge) { return edge.second == 0; });
}

// What the other planes leave of a large square in each plane is the base of a pyramid with its top in the
// origin.
inline double SumPyramids(const std::vector<Plane>& planes, double size = 99) {
    // Normals must have length one, or the centre would miss its plane, and the squares must be
    // larger than the body. Planes beyond the origin have negative offsets and subtract their
    // pyramids.
    double sum = 0;
    for (const Plane& base : planes) {
        const Point u = Cross(base.normal, std::abs(base.normal.x) < 0.8 ? Point(1, 0, 0) : Point(0, 1, 0))
                            .GetNormalized(),
                    v = Cross(base.normal, u), centre = base.offset * base.normal;
        std::vector<Point> face{centre - size * u - size * v, centre + size * u - size * v,
                                centre + size * u + size * v, centre - size * u + size * v};
        for (const Plane& cut : planes) {
            if (&cut == &base) continue;
            std::vector<Point> rest;
            for (std::size_t i = 0; i < face.size(); ++i) {
                const Point &p = face[i], &q = face[(i + 1) % face.size()];
                const double above = Dot(cut.normal, p) - cut.offset, next = Dot(cut.normal, q) - cut.offset;
                // A corner on the cutting plane is kept, and a new one is added only where the
                // signs differ strictly, so none is doubled. With 1 above and 3 below, the new
                // corner lies a quarter of the way from p to q.
                if (above <= 0) rest.push_back(p);
                if (above * next < 0) rest.push_back(p + above / (above - next) * (q - p));
            }
            face = rest;
        }
        for (std::size_t i = 2; i < face.size(); ++i) sum += Dot(face[0], Cross(face[i - 1], face[i])) / 6;
    }
    return sum;
}

} // namespace bodies
