#pragma once
#include "kernel/DtKernel.h"
#include "kernel/DtTypes.h"

#include <variant>
#include <vector>

class DT_Margin;
struct DT_Complex;

struct DT_Shape {
    enum Type { Complex = 0, Convex = 1 };

    virtual ~DT_Shape() = default;
    virtual int GetType() const = 0;
    virtual void GetBBox(const DT_Placement&, const DT_Margin&, DT_BBox&) const = 0; // in the world
};

// Known to all algorithms by its support mapping alone: the point that lies farthest along a direction.
struct DT_Convex : DT_Shape {
    int GetType() const final { return Convex; }
    void GetBBox(const DT_Placement&, const DT_Margin&, DT_BBox&) const override;
    virtual double SupportValue(const DT_Vec3& v) const { return Dot(v, SupportPoint(v)); }
    virtual DT_Vec3 SupportPoint(const DT_Vec3& v) const = 0;
    // Of the shape turned and scaled about the origin.
    void GetTransformedBBox(const DT_Placement&, DT_BBox&) const;
    virtual void GetLocalBBox(DT_BBox&) const;
    // Finds where the segment enters the shape. The parameter's old value is the largest one of interest; on
    // a miss nothing is written.
    virtual bool RayCast(const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                         DT_Vec3& normal) const;
    // Finds when the other shape, moved along the segment, first touches this one.
    bool ConvexCast(const DT_Convex& other, const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                    DT_Vec3& normal) const;
};

struct DT_Box final : DT_Convex {
    explicit DT_Box(const DT_Vec3& halfExtents) : half(halfExtents) {}
    double SupportValue(const DT_Vec3&) const override;
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    bool RayCast(const DT_Vec3&, const DT_Vec3&, double&, DT_Vec3&) const override;
    DT_Vec3 half;
};

struct DT_Sphere final : DT_Convex {
    explicit DT_Sphere(double r) : radius(r) {}
    double SupportValue(const DT_Vec3& v) const override { return radius * v.length(); }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
        const double length = v.length();
        return length > 0 ? v * (radius / length) : DT_Vec3{radius, 0, 0};
    }
    bool RayCast(const DT_Vec3&, const DT_Vec3&, double&, DT_Vec3&) const override;
    double radius;
};

// The axis of all shapes of revolution is y.
struct DT_Cylinder final : DT_Convex {
    DT_Cylinder(double r, double height) : radius(r), halfHeight(height / 2) {}
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    double radius, halfHeight;
};

struct DT_Cone final : DT_Convex { // apex up
    DT_Cone(double r, double height)
        : radius(r), halfHeight(height / 2), sinAngle(r / std::sqrt(r * r + height * height)) {}
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    double radius, halfHeight, sinAngle;
};

struct DT_Disk final : DT_Convex {
    explicit DT_Disk(double r) : radius(r) {}
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    double radius;
};

struct DT_Barrel final : DT_Convex { // a sphere cut by two planes
    DT_Barrel(double r, double height)
        : radius(r), halfHeight(height / 2), endRadius(std::sqrt(std::max(0., r * r - height * height / 4))) {
    }
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    double radius, halfHeight, endRadius;
};

struct DT_Ellipsoid final : DT_Convex {
    explicit DT_Ellipsoid(const DT_Vec3& r) : radii(r) {}
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    DT_Vec3 radii;
};

// Seen from a frame whose placement in the world has this inverse, the ellipsoid keeps the world's axes.
struct DT_WorldEllipsoid final : DT_Convex {
    DT_WorldEllipsoid(const DT_Vec3& r, const DT_Placement& inverse) : ellipsoid(r), worldToFrame(inverse) {}
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
        return worldToFrame.turn(ellipsoid.SupportPoint(worldToFrame.turnBack(v)));
    }
    DT_Ellipsoid ellipsoid;
    DT_Placement worldToFrame;
};

struct DT_Point final : DT_Convex {
    explicit DT_Point(const DT_Vec3& p) : point(p) {}
    double SupportValue(const DT_Vec3& v) const override { return Dot(v, point); }
    DT_Vec3 SupportPoint(const DT_Vec3&) const override { return point; }
    DT_Vec3 point;
};

struct DT_LineSegment final : DT_Convex {
    DT_LineSegment(const DT_Vec3& a, const DT_Vec3& b) : p(a), q(b) {}
    double SupportValue(const DT_Vec3& v) const override { return std::max(Dot(v, q), Dot(v, p)); }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override { return Dot(v, p) > Dot(v, q) ? p : q; }
    DT_Vec3 p, q;
};

// Three doubles at each stride. Triangles and polytopes read their vertices here at every query.
struct DT_VertexBase {
    DT_Vec3 operator[](uint32_t i) const {
        double p[3];
        __builtin_memcpy(p, points + size_t(stride) * i, sizeof p);
        return {p[0], p[1], p[2]};
    }
    const char* points = nullptr;
    uint32_t stride = 3 * sizeof(double);
    bool madeByBuilder = false;      // then it dies with its shape
    std::vector<DT_Vec3> ownPoints;  // of such a base
    std::vector<DT_Complex*> shapes; // built on this base
};

struct DT_Triangle final : DT_Convex {
    DT_Triangle(const DT_VertexBase& b, const uint32_t i[3]) : base(&b), index{i[0], i[1], i[2]} {}
    double SupportValue(const DT_Vec3&) const override;
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    void GetLocalBBox(DT_BBox&) const override;
    bool RayCast(const DT_Vec3&, const DT_Vec3&, double&, DT_Vec3&) const override;
    const DT_VertexBase* base;
    uint32_t index[3];
};

struct DT_Polytope final : DT_Convex { // at least one index
    DT_Polytope(const DT_VertexBase& b, uint32_t count, const uint32_t* i)
        : base(&b), indices(i, i + count) {}
    double SupportValue(const DT_Vec3&) const override;
    DT_Vec3 SupportPoint(const DT_Vec3&) const override;
    void GetLocalBBox(DT_BBox&) const override;
    const DT_VertexBase* base;
    std::vector<uint32_t> indices;
};

// The operands must outlive these three.
struct DT_Minkowski final : DT_Convex {
    DT_Minkowski(const DT_Convex& first, const DT_Convex& second) : a(first), b(second) {}
    double SupportValue(const DT_Vec3& v) const override { return a.SupportValue(v) + b.SupportValue(v); }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override { return a.SupportPoint(v) + b.SupportPoint(v); }
    const DT_Convex &a, &b;
};

struct DT_Hull final : DT_Convex {
    DT_Hull(const DT_Convex& first, const DT_Convex& second) : a(first), b(second) {}
    double SupportValue(const DT_Vec3& v) const override {
        return std::max(a.SupportValue(v), b.SupportValue(v));
    }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
        const DT_Vec3 pa = a.SupportPoint(v), pb = b.SupportPoint(v);
        return Dot(v, pa) > Dot(v, pb) ? pa : pb;
    }
    const DT_Convex &a, &b;
};

struct DT_Transform final : DT_Convex {
    DT_Transform(const DT_Placement& p, const DT_Convex& s) : placement(p), shape(s) {}
    double SupportValue(const DT_Vec3& v) const override {
        return shape.SupportValue(placement.turnBack(v)) + Dot(v, placement.origin);
    }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
        return placement.apply(shape.SupportPoint(placement.turnBack(v)));
    }
    const DT_Placement& placement;
    const DT_Convex& shape;
};

// Grows a shape in every direction, by a shape of its own that is centred at the origin.
class DT_Margin {
public:
    DT_Margin() : DT_Margin(DT_Vec3()) {}
    explicit DT_Margin(const DT_Vec3& m); // negative components count as 0
    DT_Margin grownBy(const DT_Vec3& extra) const { return DT_Margin(m_margin + extra); }
    // The extra part lies along the world's axes, wherever the shape with this margin stands.
    DT_Margin grownInWorldBy(const DT_Vec3& extra, const DT_Placement&) const;

    const DT_Vec3& values() const { return m_margin; } // no direction reaches farther than the largest
    bool isUniform() const { return std::holds_alternative<DT_Sphere>(m_shape); }
    bool isZero() const { return isUniform() && m_margin.x == 0; }
    const DT_Convex& shape() const {
        return std::visit([](const auto& s) -> const DT_Convex& { return s; }, m_shape);
    }
    void grow(DT_BBox&, const DT_Placement&) const;

private:
    using Shape = std::variant<DT_Sphere, DT_Ellipsoid, DT_LineSegment, DT_WorldEllipsoid>;
    static Shape DT_MakeMarginShape(const DT_Vec3& m);

    DT_Vec3 m_margin;
    Shape m_shape;
};

// A convex shape as it stands in the world, grown by its margin.
class DT_PlacedConvex {
public:
    DT_PlacedConvex(const DT_Convex& shape, const DT_Placement& placement, const DT_Margin& margin)
        : m_grown(shape, margin.shape()), m_placed(placement, margin.isZero() ? shape : m_grown) {}
    DT_PlacedConvex(const DT_PlacedConvex&) = delete;
    operator const DT_Convex&() const { return m_placed; }

private:
    DT_Minkowski m_grown;
    DT_Transform m_placed;
};
