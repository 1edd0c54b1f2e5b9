#include "collision/contact/Punkt.h"

#include "collision/contact/HohlWerkzeugTeil.h"
#include "collision/contact/MaterialIntervals.h"
#include "collision/contact/ProfErrors.h"

#include <iterator>

namespace prof {

namespace {

constexpr double kGap = 1e-7; // intervals and gaps shorter than this don't count

// The parameters at which a point enters or leaves the hole's band of heights, with those of its contact with
// the inner wall's solid around them.
struct Events {
    int count = 0;
    double t[2 * std::size(SlabPieces().p) + 2];

    Events(const Vec3& p, const HohlWerkzeugTeil& inner, const Motion& motion, double in, double out) {
        const double bottom = inner.BottomHeight(), top = inner.TopHeight();
        const SlabPieces pieces = motion.HeightSlabIntervals(p, in, out, bottom, top);
        if (pieces.n == 0) {
            Tippunkt frame;
            motion.FrameAt(in, frame);
            const double z = frame.ToLocalPoint(p).z;
            if (z > bottom + 1e-9 && z < top - 1e-9) throw HohlWerkzeugTeilFehler();
        }
        if (pieces.n == 0 || in < pieces.p[0].tIn - 1e-12) t[count++] = in;
        for (int i = 0; i < pieces.n; ++i) {
            t[count++] = pieces.p[i].tIn;
            t[count++] = pieces.p[i].tOut;
        }
        if (pieces.n == 0 || t[count - 1] < out) t[count++] = out;
    }
};

} // namespace

double Punkt::Distance(const Tippunkt& frame, const Werkzeug& profile, Vec3& normal) {
    return frame.MeasurePoint(profile, p, normal);
}

double Punkt::DistanceWitness(const Tippunkt& frame, Werkzeug& profile, Vec3& witness) {
    return frame.MeasurePointWitness(profile, p, witness);
}

double Punkt::DistanceToPoint(const Vec3& q) const {
    return len3(q - p);
}

int Punkt::TranslationInterval(const Tippunkt& frame, const Werkzeug& profile, const Vec3& dLocal,
                               double iv[2]) {
    return profile.PointTranslationInterval(Punkt(frame.ToLocalPoint(p)), dLocal, iv);
}

int Punkt::PartSide(const HohlWerkzeugTeil& part, const Motion& motion, double t) {
    return part.DistanceAt(t, motion, *this) > 0 ? -1 : 1;
}

int Punkt::HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                           int capacity, double* ein, double* aus, double t0, double t1) {
    struct Interval {
        double t[2] = {0, 0};
        bool found = false;
    };
    const auto contact = [&](const HohlWerkzeugTeil& part, double from, double to) {
        Interval result;
        result.found = part.ContactInterval(motion, *this, result.t, from, to) != 0;
        return result;
    };
    const auto contactThatMustBe = [&](double from, double to) {
        const Interval result = contact(outer, from, to);
        if (!result.found) throw HohlWerkzeugTeilFehler();
        return result;
    };

    MaterialIntervals material(capacity, ein, aus);
    const auto [whole, touches] = contact(outer, t0, t1);
    if (!touches) return 0;
    const auto [hole, entersHole] = contact(inner, whole[0], whole[1]);
    if (!entersHole) {
        material.Begin(whole[0]);
        material.End(whole[1]);
        return material.Result();
    }

    const Events events(p, inner, motion, hole[0], hole[1]);
    const double first = events.t[0], last = events.t[events.count - 1];
    if (whole[0] < first - kGap) {
        const Interval opening = contactThatMustBe(whole[0], first);
        material.Begin(opening.t[0]);
        if (opening.t[1] < first - kGap) material.End(opening.t[1]);
    }
    // Halves, because a search finds one contact only where a point leaves a wall and meets it again.
    const auto sweep = [&](double from, double to) {
        const Interval solid = contact(outer, from, to);
        if (!solid.found || solid.t[1] - solid.t[0] < (to - from) * kGap) {
            material.End(from);
            return;
        }
        if (from < solid.t[0] - kGap) material.End(from);
        const Interval inside = contact(inner, solid.t[0], solid.t[1]);
        if (!inside.found) {
            material.Begin(solid.t[0]);
        } else {
            if (inside.t[0] - kGap > solid.t[0]) material.Begin(solid.t[0]);
            material.End(inside.t[0]);
            if (inside.t[1] < solid.t[1] - kGap) material.Begin(inside.t[1]);
        }
        if (solid.t[1] < to - kGap) material.End(solid.t[1]);
    };
    for (int i = 0; i + 1 < events.count; ++i) {
        const double from = events.t[i], to = events.t[i + 1], middle = (from + to) / 2;
        if (to - from < kGap) continue;
        sweep(from, middle);
        sweep(middle, to);
    }

    if (whole[1] - kGap <= last) {
        material.End(whole[1]);
    } else {
        const Interval closing = contactThatMustBe(last, whole[1]);
        if (last < closing.t[0] - kGap) material.End(last);
        material.Begin(closing.t[0]);
        material.End(closing.t[1]);
    }
    return material.Result();
}

} // namespace prof
