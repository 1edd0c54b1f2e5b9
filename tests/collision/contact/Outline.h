#pragma once
#include "collision/contact/ProfMath.h"

#include <algorithm>
#include <limits>
#include <vector>

// An independent answer for every profile: the signed distance to a meridian outline of lines and arcs, and
// its minimum over lines, planes and triangles by plain search. The solids are convex, and so are these
// functions.
class Outline {
public:
    // Starts at the axis; the pieces follow with rising z and end at the axis. Both ways give (z, r).
    explicit Outline(double z) : end{z, 0} {}
    Outline& LineTo(double z, double r) { return Add({end, {z, r}, {0, 0}, 0}); }
    Outline& ArcTo(double z, double r, double zCentre, double rCentre) {
        return Add({end, {z, r}, {zCentre, rCentre}, std::hypot(z - zCentre, r - rCentre)});
    }

    double Distance(const prof::Vec3& p) const {
        const Point q{p.z, std::hypot(p.x, p.y)};
        double nearest = std::numeric_limits<double>::infinity();
        bool inside = false;
        for (const Piece& piece : pieces) {
            nearest = std::min(nearest, piece.Distance(q));
            inside |= piece.a.z < q.z && q.z <= piece.b.z && q.r < piece.RadiusAt(q.z);
        }
        return inside ? -nearest : nearest;
    }

    // The minimum over a line; the part within reach of it counts.
    double LineDistance(const prof::Vec3& p, const prof::Vec3& d) const {
        const double foot = -prof::dot3(p, d) / prof::dot3(d, d), reach = 100 / prof::len3(d);
        return Minimum(foot - reach, foot + reach, [&](double t) { return Distance(p + t * d); });
    }
    double PlaneDistance(const prof::Vec3& a, const prof::Vec3& n) const {
        prof::Vec3 u = prof::cross3(n, std::abs(n.x) < 0.5 ? prof::Vec3{1, 0, 0} : prof::Vec3{0, 1, 0});
        prof::norm3(u);
        const prof::Vec3 v = prof::cross3(n, u), foot = prof::dot3(a, n) * n;
        return Minimum(-30, 30, [&](double s) {
            return Minimum(-30, 30, [&](double t) { return Distance(foot + s * u + t * v); });
        });
    }
    double EdgeDistance(const prof::Vec3& a, const prof::Vec3& b) const {
        return Minimum(0, 1, [&](double t) { return Distance(a + t * (b - a)); });
    }
    double TriangleDistance(const prof::Vec3& a, const prof::Vec3& b, const prof::Vec3& c) const {
        return Minimum(0, 1, [&](double t) { return EdgeDistance(a + t * (b - a), a + t * (c - a)); });
    }

    // Golden section search for the least value of a convex function.
    template<class Function>
    static double Minimum(double lo, double hi, Function f, double* where = nullptr) {
        constexpr double kGolden = 0.6180339887498949;
        double least = std::min(f(lo), f(hi));
        double x1 = hi - kGolden * (hi - lo), x2 = lo + kGolden * (hi - lo), f1 = f(x1), f2 = f(x2);
        for (int i = 0; i < 55; ++i) {
            if (f1 < f2) {
                hi = x2, x2 = x1, f2 = f1;
                x1 = hi - kGolden * (hi - lo), f1 = f(x1);
            } else {
                lo = x1, x1 = x2, f1 = f2;
                x2 = lo + kGolden * (hi - lo), f2 = f(x2);
            }
        }
        if (where) *where = (lo + hi) / 2;
        return std::min({least, f1, f2});
    }

private:
    struct Point {
        double z, r;
    };
    struct Piece {
        Point a, b, centre;
        double radius; // 0 for a line

        double Distance(const Point& q) const {
            const double ends = std::min(std::hypot(q.z - a.z, q.r - a.r), std::hypot(q.z - b.z, q.r - b.r));
            if (radius > 0) {
                const bool afterStart = Cross(centre, a, q) <= 0, beforeEnd = Cross(centre, q, b) <= 0;
                return afterStart && beforeEnd ? std::abs(std::hypot(q.z - centre.z, q.r - centre.r) - radius)
                                               : ends;
            }
            const double dz = b.z - a.z, dr = b.r - a.r, square = dz * dz + dr * dr;
            const double t = square > 0 ? ((q.z - a.z) * dz + (q.r - a.r) * dr) / square : 0;
            return t > 0 && t < 1 ? std::abs(Cross(a, b, q)) / std::sqrt(square) : ends;
        }
        double RadiusAt(double z) const {
            if (radius > 0)
                return centre.r + std::sqrt(std::max(0.0, radius * radius - (z - centre.z) * (z - centre.z)));
            return a.r + (b.r - a.r) * (z - a.z) / (b.z - a.z);
        }
        static double Cross(const Point& o, const Point& p, const Point& q) {
            return (p.z - o.z) * (q.r - o.r) - (p.r - o.r) * (q.z - o.z);
        }
    };

    Outline& Add(const Piece& piece) {
        pieces.push_back(piece);
        end = piece.b;
        return *this;
    }

    std::vector<Piece> pieces;
    Point end;
};
