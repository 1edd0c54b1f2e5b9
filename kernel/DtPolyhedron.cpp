#include "kernel/DtPolyhedron.h"

#include <csetjmp>
#include <cstdio>
#include <memory>

extern "C" {
#include <libqhull_r/qhull_ra.h>
}

// All that qhull touches is plain data: its errors leave by longjmp. Gives the facets as runs of point
// numbers in their cyclic order, each preceded by its length. The result is their whole length, or -1 when
// qhull refuses the points or the room doesn't suffice.
static int RunQhull(coordT* points, int count, FILE* errors, uint32_t* facets, int room) {
    qhT state;
    qhT* qh = &state;
    qh_zero(qh, errors);
    char command[] = "qhull Qts i Tv";
    volatile int used = -1;
    if (qh_new_qhull(qh, 3, count, points, False, command, nullptr, errors) == 0) {
        qh->NOerrexit = False;
        if (!setjmp(qh->errexit)) {
            int length = 0;
            for (facetT* facet = qh->facet_list; facet && facet->next && length >= 0; facet = facet->next) {
                setT* vertices = qh_facet3vertex(qh, facet);
                const int corners = qh_setsize(qh, vertices);
                if (length + 1 + corners > room) {
                    length = -1;
                } else {
                    facets[length++] = uint32_t(corners);
                    for (int i = 0; i < corners; ++i)
                        facets[length++] =
                            uint32_t(qh_pointid(qh, static_cast<vertexT*>(SETelem_(vertices, i))->point));
                }
                qh_settempfree(qh, &vertices);
            }
            used = length;
        }
        qh->NOerrexit = True;
    }
    int longLeft = 0, totalLeft = 0;
    qh_freeqhull(qh, !qh_ALL);
    qh_memfreeshort(qh, &longLeft, &totalLeft);
    return used;
}

bool DT_Polyhedron::Hull_neighbours(const std::vector<DT_Vec3>& points, const std::vector<char>& active,
                                    Neighbours& neighbours) {
    std::vector<coordT> coordinates;
    std::vector<uint32_t> number;
    for (uint32_t i = 0; i < points.size(); ++i)
        if (active[i]) {
            coordinates.insert(coordinates.end(), {points[i].x, points[i].y, points[i].z});
            number.push_back(i);
        }
    const size_t room = 12 * number.size(); // a hull of n points has at most 2n - 4 triangles
    std::vector<uint32_t> facets(room);
    // Flat points are an ordinary case here, so nobody needs to read what qhull says about them.
    const std::unique_ptr<FILE, int (*)(FILE*)> silence(std::fopen("/dev/null", "w"), std::fclose);
    const int length =
        silence ? RunQhull(coordinates.data(), int(number.size()), silence.get(), facets.data(), int(room))
                : -1;
    if (length < 0) return false;
    neighbours.assign(points.size(), {});
    for (int i = 0; i < length; i += 1 + int(facets[i])) {
        const uint32_t corners = facets[i], *facet = &facets[i + 1];
        for (uint32_t k = 0; k < corners; ++k)
            neighbours[number[facet[k]]].push_back(number[facet[(k + 1) % corners]]);
    }
    return true;
}

void DT_Polyhedron::BuildHullLevels(const DT_VertexBase& base, const std::vector<uint32_t>& indices) {
    constexpr size_t FewVertices = 4, FewNeighbours = 8;
    std::vector<DT_Vec3> points;
    for (uint32_t index : indices) points.push_back(base[index]);

    Neighbours neighbours;
    std::vector<char> active(points.size(), true);
    if (points.size() > FewVertices && Hull_neighbours(points, active, neighbours)) {
        for (size_t i = 0; i < points.size(); ++i)
            if (!neighbours[i].empty()) m_vertices.push_back(points[i]);
    } else {
        m_vertices = points;
    }
    active.assign(m_vertices.size(), true);
    m_levels.resize(m_vertices.size());
    size_t count = m_vertices.size(), levels = 0;
    // Flat points have no hull: then the last level stays as large as it is, which is slow but always right.
    while (count > FewVertices && Hull_neighbours(m_vertices, active, neighbours)) {
        for (size_t k = 0; k < m_vertices.size(); ++k)
            if (active[k]) m_levels[k].push_back(neighbours[k]);
        ++levels;
        // The next level leaves out vertices that have few neighbours, but never two neighbours: then the
        // best vertex of this level is always the best one of the next or a neighbour of it.
        active.assign(m_vertices.size(), false);
        for (size_t k = 0; k < m_vertices.size(); ++k) {
            if (m_levels[k].size() != levels || active[k]) continue;
            if (m_levels[k].back().size() > FewNeighbours)
                active[k] = true;
            else
                for (uint32_t neighbour : m_levels[k].back()) active[neighbour] = true;
        }
        const size_t next = size_t(std::count(active.begin(), active.end(), true));
        if (next == count) break; // no coarser hull to be had
        count = next;
    }
    for (uint32_t k = 0; k < active.size(); ++k)
        if (active[k]) m_coarsest.push_back(k);
    removeRepeatedNeighbours(active);
}

// A query has seen those of the level above already.
void DT_Polyhedron::removeRepeatedNeighbours(const std::vector<char>& isCoarsest) {
    for (size_t k = 0; k < m_levels.size(); ++k) {
        Neighbours& levels = m_levels[k];
        for (size_t j = 0; j + 1 < levels.size(); ++j)
            std::erase_if(levels[j], [&above = levels[j + 1]](uint32_t neighbour) {
                return std::find(above.begin(), above.end(), neighbour) != above.end();
            });
        if (isCoarsest[k] && !levels.empty())
            std::erase_if(levels.back(), [&](uint32_t neighbour) { return isCoarsest[neighbour]; });
    }
}

DT_Vec3 DT_Polyhedron::SupportPoint(const DT_Vec3& v) const {
    if (m_coarsest.empty()) return {};
    uint32_t current = m_coarsest[0];
    double best = Dot(v, m_vertices[current]);
    const auto climb = [&](const std::vector<uint32_t>& candidates) {
        for (uint32_t k : candidates)
            if (const double d = Dot(v, m_vertices[k]); d > best) {
                best = d;
                current = k;
            }
    };
    climb(m_coarsest);
    for (size_t level = m_levels[current].size(); level-- > 0;) climb(m_levels[current][level]);
    return m_vertices[current];
}
