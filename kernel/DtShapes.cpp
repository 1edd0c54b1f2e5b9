/*
 * Answers support queries, for the farthest point or value along a direction, and derives bounding
 * boxes from them or straight from the vertices. A direction needn't have unit length, and a zero
 * one still gives a point of the shape. Margins are shapes too: DT_Margin picks a simple one that
 * fits its three values and widens boxes by it.
 */
#include "kernel/DtShapes.h"

void DT_Convex::GetBBox(const DT_Placement& placement, const DT_Margin& margin, DT_BBox& box) const {
    GetTransformedBBox(placement, box);
    for (int i = 0; i < 3; ++i) {
        box.min(i) += placement.origin[i];
        box.max(i) += placement.origin[i];
    }
    margin.grow(box, placement);
}

void DT_Convex::GetTransformedBBox(const DT_Placement& placement, DT_BBox& box) const {
    for (int i = 0; i < 3; ++i) {
        // Row i times a point of the shape is that point's world coordinate i, before the origin
        // is added. The support along the row is therefore the limit of the box, under scaling
        // too.
        const DT_Vec3 axis = placement.row(i);
        box.min(i) = -SupportValue(-axis);
        box.max(i) = SupportValue(axis);
    }
}

void DT_Convex::GetLocalBBox(DT_BBox& box) const {
    GetTransformedBBox(DT_Placement(), box);
}

double DT_Box::SupportValue(const DT_Vec3& v) const {
    return std::abs(v.x) * half.x + std::abs(v.y) * half.y + std::abs(v.z) * half.z;
}

DT_Vec3 DT_Box::SupportPoint(const DT_Vec3& v) const {
    return {v.x < 0 ? -half.x : half.x, v.y < 0 ? -half.y : half.y, v.z < 0 ? -half.z : half.z};
}

// The point of a circle about the y axis that lies farthest along v. Along the axis all do, and x decides.
static DT_Vec3 RimPoint(const DT_Vec3& v, double radius, double y, double x = 0) {
    const double sideways = std::sqrt(v.x * v.x + v.z * v.z);
    if (!(sideways > 0)) return {x, y, 0};
    return {radius * v.x / sideways, y, radius * v.z / sideways};
}

DT_Vec3 DT_Cylinder::SupportPoint(const DT_Vec3& v) const {
    return RimPoint(v, radius, v.y < 0 ? -halfHeight : halfHeight);
}

DT_Vec3 DT_Cone::SupportPoint(const DT_Vec3& v) const {
    // Radius 3 and height 4 make sinAngle 0.6. For v = (0.8, 0.6, 0) the apex and the rim of the
    // base both reach 1.2; a steeper v takes the apex.
    if (v.y > v.length() * sinAngle) return {0, halfHeight, 0};
    return RimPoint(v, radius, -halfHeight, radius);
}

DT_Vec3 DT_Disk::SupportPoint(const DT_Vec3& v) const {
    return RimPoint(v, radius, 0);
}

DT_Vec3 DT_Barrel::SupportPoint(const DT_Vec3& v) const {
    const double length = v.length();
    // Holds where the sphere's own point would lie on or past a cutting plane. Radius 5 and height
    // 6 give endRadius 4: v = (0.6, 0.8, 0) would reach y = 4, above 3, so the rim point (4, 3, 0)
    // is taken. A zero v also ends here and never gets to the division.
    if (std::abs(v.y) * radius >= halfHeight * length)
        return RimPoint(v, endRadius, v.y < 0 ? -halfHeight : halfHeight);
    return v * (radius / length);
}

DT_Vec3 DT_Ellipsoid::SupportPoint(const DT_Vec3& v) const {
    if (!(v.length2() > 0)) return {radii.x, 0, 0};
    const DT_Vec3 u{radii.x * v.x, radii.y * v.y, radii.z * v.z};
    const DT_Vec3 point{radii.x * u.x, radii.y * u.y, radii.z * u.z};
    const double length2 = u.length2();
    // With a radius of 0, u can vanish though v doesn't, when v points along the flat axis. The
    // origin is then as far as any other point.
    return length2 > 0 ? point * (1 / std::sqrt(length2)) : point;
}

double DT_Triangle::SupportValue(const DT_Vec3& v) const {
    return std::max({Dot(v, (*base)[index[0]]), Dot(v, (*base)[index[1]]), Dot(v, (*base)[index[2]])});
}

DT_Vec3 DT_Triangle::SupportPoint(const DT_Vec3& v) const {
    const DT_Vec3 p0 = (*base)[index[0]], p1 = (*base)[index[1]], p2 = (*base)[index[2]];
    const double d0 = Dot(v, p0), d1 = Dot(v, p1), d2 = Dot(v, p2);
    if (d1 > d0) return d2 > d1 ? p2 : p1;
    return d2 > d0 ? p2 : p0;
}

static void GetBoxOfVertices(const DT_VertexBase& base, const uint32_t* index, size_t count, DT_BBox& box) {
    for (size_t k = 0; k < count; ++k) {
        const DT_Vec3 p = base[index[k]];
        for (int i = 0; i < 3; ++i) {
            box.min(i) = k ? std::min(box.min(i), p[i]) : p[i];
            box.max(i) = k ? std::max(box.max(i), p[i]) : p[i];
        }
    }
}

void DT_Triangle::GetLocalBBox(DT_BBox& box) const {
    GetBoxOfVertices(*base, index, 3, box);
}

void DT_Polytope::GetLocalBBox(DT_BBox& box) const {
    GetBoxOfVertices(*base, indices.data(), indices.size(), box);
}

DT_Vec3 DT_Polytope::SupportPoint(const DT_Vec3& v) const {
    DT_Vec3 best = (*base)[indices[0]];
    double farthest = Dot(v, best);
    for (size_t i = 1; i < indices.size(); ++i) {
        const DT_Vec3 p = (*base)[indices[i]];
        if (const double d = Dot(v, p); d > farthest) {
            farthest = d;
            best = p;
        }
    }
    return best;
}

double DT_Polytope::SupportValue(const DT_Vec3& v) const {
    return Dot(v, SupportPoint(v));
}

DT_Margin::DT_Margin(const DT_Vec3& m)
    : m_margin{m.x > 0 ? m.x : 0, m.y > 0 ? m.y : 0, m.z > 0 ? m.z : 0},
      m_shape(DT_MakeMarginShape(m_margin)) {}

DT_Margin::Shape DT_Margin::DT_MakeMarginShape(const DT_Vec3& m) {
    if (m.x == m.y && m.y == m.z) return DT_Sphere(m.x);
    // A margin of (0, 0.1, 0) becomes a segment, (0.1, 0.1, 0) a flat ellipsoid. Three zeros have
    // already become a sphere of radius 0, on which isZero relies.
    if ((m.x == 0) + (m.y == 0) + (m.z == 0) >= 2) return DT_LineSegment(-m, m);
    return DT_Ellipsoid(m);
}

DT_Margin DT_Margin::grownInWorldBy(const DT_Vec3& extra, const DT_Placement& placement) const {
    DT_Margin grown = grownBy(extra);
    if (grown.isUniform() && placement.isRigid()) return grown;
    const DT_WorldEllipsoid ellipsoid(grown.m_margin, placement.inverse());
    DT_BBox box;
    ellipsoid.GetLocalBBox(box);
    // Half the diagonal of the box bounds the ellipsoid in every direction: half extents of 3, 4
    // and 0 give 5. The three equal values don't make this margin uniform, since isUniform looks
    // at the shape.
    const double reach = box.maximum().length();
    grown.m_margin = {reach, reach, reach};
    grown.m_shape = ellipsoid;
    return grown;
}

void DT_Margin::grow(DT_BBox& box, const DT_Placement& placement) const {
    if (isZero()) return;
    DT_BBox marginBox;
    if (!isUniform()) shape().GetTransformedBBox(placement, marginBox);
    for (int i = 0; i < 3; ++i) {
        // Under a scale of 2 a uniform margin of 0.1 widens the box by 0.2 on each side; under a
        // scale of 0.5 it stays 0.1.
        const double width = isUniform() ? m_margin[i] * std::max(1., placement.row(i).length())
                                         : (marginBox.max(i) - marginBox.min(i)) / 2;
        box.min(i) -= width;
        box.max(i) += width;
    }
}
