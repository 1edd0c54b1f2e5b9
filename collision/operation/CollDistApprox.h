#pragma once
#include "collision/primitives/qxCollSolids.h"

#include <span>

namespace cc {

// The primitives that a filter is asked for.
using CollTarget = std::span<const qxCollPrimitiveGeo* const>;

// Tells quickly whether a target can come within a distance of a point. It never denies what is true, and may
// affirm what isn't: each primitive counts with a simple solid around it.
class CollDistApproxIf {
public:
    using Point = qxCollFrame::Point;
    virtual ~CollDistApproxIf() = default;
    virtual bool IsWithinDistance(const Point&, double distance) const = 0;
};

class CollDistAppStatPos : public CollDistApproxIf {
public:
    void Prepare(CollTarget, const qxCollFrame&);
    bool IsWithinDistance(const Point&, double distance) const override;

private:
    struct Solid {
        enum { Cylinder, RoundedCylinder, Sphere, Cone } kind;
        Point center; // halfway up
        double bottomRadius, topRadius, height;
    };
    void Add(const qxCollPrimitiveGeo&, const qxCollFrame&);
    bool IsNear(const Solid&, const Point&, double distance) const;

    std::vector<Solid> mSolids;
    Point mAxis;
};

class CollDistAppDynPos : public CollDistApproxIf {
public:
    // Counts places, too, where the unit axis is off by the lag.
    void Prepare(CollTarget, const qxCollFramePair&, double lag = 0);
    bool IsWithinDistance(const Point&, double distance) const override;

private:
    struct Solid {
        Point start, end; // of the lower end on its axis, or of a sphere's centre
        double radius, height;
        double bulge; // how far a turn carries it out of the straight way
        bool isSphere;
        std::optional<qxCollCone::SweepBound> cone;
    };
    void PrepareMovement(const qxCollFramePair&, double lag);
    void Add(const qxCollPrimitiveGeo&, const qxCollFramePair&);
    bool IsNear(const Solid&, const Point&, double distance) const;
    bool IsNearCylinder(const Solid&, const Point&, double distance) const;
    bool IsNearCone(const qxCollCone::SweepBound&, const Point&, double distance) const;

    std::vector<Solid> mSolids;
    Point mAxis;           // halfway through the turn
    double mTurnChord = 0; // between the unit axes of the start and the end, plus the lag
};

} // namespace cc
