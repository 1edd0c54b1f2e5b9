#pragma once
#include "collision/primitives/collTri.h"

// What the tests share that do without the contact solver.
namespace cc {

// For a point of the triangle's plane.
bool IsPointInTriangle(const collTri&, const collTri::Point&);
// Whether the inside of the triangle meets a disc, where the disc doesn't reach an edge.
bool IsDiscPiercedByFace(const collTri::Point& center, const collTri::Point& axis, double radius,
                         const collTri&);

// A part of a line with a parameter t.
struct Stretch {
    double from = 0, to = 1;

    bool IsEmpty() const { return !(from <= to); }
    // Keeps what lies in both.
    void Clip(const Stretch& other) {
        from = std::max(from, other.from);
        to = std::min(to, other.to);
    }
    // Keeps the side where offset + t * slope isn't negative.
    void ClipToSide(double offset, double slope);
    // Keeps what is this near to the origin, for the line start + t * way.
    void ClipToBall(const collTri::Point& start, const collTri::Point& way, double radius);
};

} // namespace cc
