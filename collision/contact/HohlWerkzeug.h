#pragma once
#include "collision/contact/HohlWerkzeugTeil.h"
#include "collision/contact/Slice.h"

#include <memory>

namespace prof {

// A wall that is a whole profile. Doesn't own it.
class HohlWerkzeugTeil_wz : public HohlWerkzeugTeil {
public:
    HohlWerkzeugTeil_wz(Werkzeug& profile, double bottomHeight, double topHeight, double bottomRadius,
                        double topRadius)
        : profile(profile), bottomHeight(bottomHeight), topHeight(topHeight), bottomRadius(bottomRadius),
          topRadius(topRadius) {}
    double BottomHeight() const override { return bottomHeight; }
    double TopHeight() const override { return topHeight; }
    double BottomRadius() const override { return bottomRadius; }
    double TopRadius() const override { return topRadius; }
    double DistanceAt(double t, const Motion& motion, Simplex& obstacle) const override {
        return ProfileDistanceAt(motion, t, profile, obstacle);
    }
    int ContactInterval(const Motion& motion, Simplex& obstacle, double iv[2], double t0,
                        double t1) const override {
        return motion.ContactInterval(profile, obstacle, iv, t0, t1);
    }

private:
    Werkzeug& profile;
    double bottomHeight, topHeight, bottomRadius, topRadius;
};

// A wall that is a slice of a profile. Doesn't own it.
class HohlWerkzeugTeil_wzs : public HohlWerkzeugTeil {
public:
    explicit HohlWerkzeugTeil_wzs(const Werkzeugscheibe& slice) : slice(slice) {}
    double BottomHeight() const override { return slice.z0; }
    double TopHeight() const override { return slice.z1; }
    double BottomRadius() const override { return slice.radius0; }
    double TopRadius() const override { return slice.radius1; }
    double DistanceAt(double t, const Motion& motion, Simplex& obstacle) const override {
        return SliceDistanceAt(motion, t, slice, obstacle);
    }
    int ContactInterval(const Motion& motion, Simplex& obstacle, double iv[2], double t0,
                        double t1) const override {
        return SliceContactInterval(motion, slice, obstacle, iv, t0, t1);
    }

private:
    const Werkzeugscheibe& slice;
};

// Throws NichtAlsHohlWerkzeugTeilMoeglichFehler for profiles that end in points, and HohlWerkzeugTeilFehler
// for slices that do.
class HohlWerkzeugTeilMacher {
public:
    virtual ~HohlWerkzeugTeilMacher() = default;
    std::unique_ptr<HohlWerkzeugTeil> Make(Werkzeug& profile) const;
    std::unique_ptr<HohlWerkzeugTeil> Make(const Werkzeugscheibe& slice) const;
};

// A tool with a cavity along its axis, open at both ends. Throws HohlWerkzeugFehler unless both walls have
// exactly the same heights and the cavity is nowhere wider than the tool.
class HohlWerkzeug {
public:
    HohlWerkzeug(Werkzeug& outer, Werkzeug& inner);
    HohlWerkzeug(Werkzeug& outer, const Werkzeugscheibe& inner);
    HohlWerkzeug(const Werkzeugscheibe& outer, const Werkzeugscheibe& inner);
    HohlWerkzeug(const Werkzeugscheibe& outer, Werkzeug& inner);

    virtual ~HohlWerkzeug() = default;
    virtual double BottomHeight() const { return outer->BottomHeight(); }
    virtual double TopHeight() const { return outer->TopHeight(); }
    virtual double OuterBottomRadius() const { return outer->BottomRadius(); }
    virtual double OuterTopRadius() const { return outer->TopRadius(); }
    virtual double InnerBottomRadius() const { return inner->BottomRadius(); }
    virtual double InnerTopRadius() const { return inner->TopRadius(); }

    const HohlWerkzeugTeil& Outer() const { return *outer; }
    const HohlWerkzeugTeil& Inner() const { return *inner; }

private:
    HohlWerkzeug(std::unique_ptr<HohlWerkzeugTeil> outer, std::unique_ptr<HohlWerkzeugTeil> inner);

    std::unique_ptr<HohlWerkzeugTeil> outer, inner;
};

} // namespace prof
