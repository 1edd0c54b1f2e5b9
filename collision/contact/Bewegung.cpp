#include "collision/contact/Bewegung.h"

#include "collision/contact/Pegasus.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Simplex.h"
#include "geometry/core/qxScalarMath.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace prof {

namespace {

constexpr double kTouch = 1e-9;     // obstacles nearer than this touch
constexpr double kBracket = 1e-12;  // the width at which a search over the parameter ends
constexpr double kSmallStep = 1e-6; // how far the smallest step may move a point of the profile
constexpr double kDrawBack = 1e-3;
constexpr double kOpposite = -0.9999; // the cosine between normals on different sides of a flat profile
constexpr double kBeyond = std::numeric_limits<double>::infinity();

// Turns about the x axis of the start frame.
Mat3 Tilt(double angle) {
    const double c = mathdef::Cos(angle), s = mathdef::Sin(angle);
    return {{1, 0, 0, 0, c, s, 0, -s, c}};
}

// Turns about z until the image of w points along -y.
Mat3 AlignWithY(const Vec3& w) {
    if (std::abs(w.x) < 1e-9) {
        Mat3 turn;
        if (w.y > 0) turn.m[0] = turn.m[4] = -1;
        return turn;
    }
    const double length = len2(w);
    return {{-w.y / length, w.x / length, 0, -w.x / length, -w.y / length, 0, 0, 0, 1}};
}

} // namespace

// The search for the contacts of one profile with one obstacle.
class Bewegung::Search {
public:
    Search(const Bewegung& motion, const Werkzeug& profile, Simplex& obstacle)
        : motion(motion), profile(profile), obstacle(obstacle), omega(motion.phi * profile.boundRadius) {
        const double speed = omega + motion.lenL;
        // Not a number or endless: nothing can be searched.
        if (!std::isfinite(speed) || !std::isfinite(dot3(motion.start.origin, motion.start.origin)))
            throw BewegungsFehler();
        minStep = speed > 0 ? std::max(kSmallStep / speed, kBracket) : 1;
    }

    int Signed(double iv[2], double t0, double t1) const {
        // Where the last contact can be at most, then whether the start gets that far.
        const Sample last = At(t1);
        double limit = t1;
        if (last.distance > kTouch) {
            limit -= FreeRange(last, -1, t1 - t0);
            if (limit < t0) return 0;
        }
        const Sample first = At(t0);
        if (first.distance <= kTouch) {
            iv[0] = t0;
            iv[1] = last.distance <= kTouch ? t1 : Root(last, first);
            return 2;
        }
        if (last.distance <= kTouch) {
            iv[0] = Root(first, last);
            iv[1] = t1;
            return 2;
        }

        const auto entry = Advance(first, 1, limit);
        if (!entry) return 0;
        iv[0] = Root(entry->clear, entry->hit);
        const bool touches = entry->hit.distance >= -kTouch;
        const auto exit = touches ? std::nullopt : Advance(last, -1, entry->hit.t);
        iv[1] = exit ? Root(exit->clear, exit->hit) : Root(last, entry->hit);
        return 2;
    }

    int Unsigned(double iv[2], double t0, double t1) const {
        const Sample first = At(t0), last = At(t1);
        if (first.distance <= kTouch || last.distance <= kTouch) {
            iv[0] = first.distance <= kTouch ? t0 : Root(first, last);
            iv[1] = last.distance <= kTouch ? t1 : Root(last, first);
            return 2;
        }
        const auto entry = AdvanceUnsigned(first, 1, t1);
        if (!entry) return 0;
        iv[0] = UnsignedRoot(*entry);
        const auto exit = AdvanceUnsigned(last, -1, t0);
        iv[1] = exit ? UnsignedRoot(*exit) : iv[0];
        return 2;
    }

private:
    struct Sample {
        double t, distance;
        Vec3 normal;
    };
    // A clear sample and one behind the contact's beginning, or on it.
    struct Contact {
        Sample clear, hit;
    };
    // Obstacle and profile lie on different sides, this far apart.
    struct Gap {
        Vec3 normal;
        double width;
    };

    Sample At(double t) const {
        Tippunkt frame;
        motion.FrameAt(t, frame);
        Sample sample{t, 0, {}};
        sample.distance = obstacle.Distance(frame, profile, sample.normal);
        if (std::isnan(sample.distance)) throw BewegungsFehler();
        return sample;
    }

    // Rounding turns the normal of a small gap, too far to look ahead along it. From a profile drawn back a
    // little the same gap shows its exact direction.
    Gap GapAt(const Sample& clear) const {
        if (clear.distance >= kDrawBack) return {clear.normal, clear.distance};
        Tippunkt frame;
        motion.FrameAt(clear.t, frame);
        frame.origin = frame.origin - kDrawBack * clear.normal;
        frame.trans = -matvec3(frame.rot, frame.origin);
        Vec3 normal;
        const double distance = obstacle.Distance(frame, profile, normal);
        return {normal, std::max(distance - kDrawBack * dot3(clear.normal, normal), 0.0)};
    }

    // How far the profile reaches along a direction, at t.
    double Reach(const Vec3& direction, double t) const {
        const Vec3 local = matvec3(Tilt(t * motion.phi), matvec3(motion.start.rot, direction));
        const double outside = 2 * profile.boundRadius + 1;
        Vec3 none;
        return t * dot3(direction, motion.D) + outside - profile.PlaneDistance(outside * local, local, none);
    }

    // How far the parameter can go on, towards sigma, before the profile can touch the obstacle: a plane
    // between them stays where it is while the profile moves. kBeyond when that is farther than the range.
    double FreeRange(const Sample& clear, double sigma, double range) const {
        const Gap gap = GapAt(clear);
        // The turn moves no point of the profile faster than this along the normal.
        const double turning = omega * len3(cross3(gap.normal, AxisOfTurn()));
        const double rate = sigma * dot3(gap.normal, motion.D) + turning;
        if (!(rate * range > gap.width)) return kBeyond;
        if (turning < 1e-12) return gap.width / rate;

        // That is far too careful for a tool that turns about a point near the obstacle. So see how far the
        // profile really reaches: between two looks it goes beyond both by no more than the bend.
        const double bend = motion.phi * turning / 8, reach = Reach(gap.normal, clear.t);
        double done = 0, width = gap.width, step = range;
        for (int looks = 0; looks < 50 && width > gap.width / 100; ++looks) {
            const double sure = width / rate;
            if (sure >= range - done) return kBeyond;
            step = std::clamp(step, sure, range - done);
            const double next = gap.width + reach - Reach(gap.normal, clear.t + sigma * (done + step));
            if (step > sure && std::min(width, next) <= bend * step * step) {
                step *= next < 0 ? 0.99 * width / (width - next) : 0.5;
                continue;
            }
            done += step;
            if (done >= range) return kBeyond;
            width = next;
            step *= 2;
        }
        return done;
    }

    Vec3 AxisOfTurn() const { return {motion.start.rot.m[0], motion.start.rot.m[1], motion.start.rot.m[2]}; }

    std::optional<Contact> Advance(Sample clear, double sigma, double end) const {
        while (sigma * (end - clear.t) > 0) {
            const double range = sigma * (end - clear.t), free = FreeRange(clear, sigma, range);
            if (free > range) return {};
            const double step = free + minStep;
            Sample next = At(step < range ? clear.t + sigma * step : end);
            if (next.distance > kTouch) {
                clear = next;
                continue;
            }
            if (step > 2 * minStep) {
                const Sample before = At(next.t - 2 * sigma * minStep);
                (before.distance >= 0 ? clear : next) = before;
            }
            return Contact{clear, next};
        }
        return {};
    }

    // Between a clear sample and one that touches or penetrates.
    double Root(Sample clear, Sample hit) const {
        while (hit.distance >= -kTouch && std::abs(hit.t - clear.t) > kBracket) {
            const Sample middle = At((clear.t + hit.t) / 2);
            if (middle.t == clear.t || middle.t == hit.t) break;
            (middle.distance > kTouch ? clear : hit) = middle;
        }
        if (hit.distance >= -kTouch) return (clear.t + hit.t) / 2;
        return Pegasus(clear.t, clear.distance, hit.t, hit.distance,
                       [&](double t) { return At(t).distance; });
    }

    // Where distances have no sign, a profile that has passed the obstacle shows it by the opposite normal.
    std::optional<Contact> AdvanceUnsigned(Sample clear, double sigma, double end) const {
        while (sigma * (end - clear.t) > 0) {
            const double range = sigma * (end - clear.t), free = FreeRange(clear, sigma, range);
            if (free > range) return {};
            const double step = std::max(free, minStep);
            const Sample next = At(step < range ? clear.t + sigma * step : end);
            if (next.distance < kTouch || (free <= minStep && dot3(next.normal, clear.normal) < kOpposite))
                return Contact{clear, next};
            clear = next;
        }
        return {};
    }

    double UnsignedRoot(const Contact& contact) const {
        if (contact.hit.distance < kTouch) return Root(contact.clear, contact.hit);
        Sample a = contact.clear, b = contact.hit;
        while (std::abs(b.t - a.t) > kBracket) {
            const Sample middle = At(a.t + (b.t - a.t) * a.distance / (a.distance + b.distance));
            if (middle.distance < kTouch) return middle.t;
            if (middle.t == a.t || middle.t == b.t) break;
            if (dot3(middle.normal, a.normal) < kOpposite)
                b = middle;
            else if (dot3(middle.normal, b.normal) < kOpposite)
                a = middle;
            else
                throw BewegungsFehler();
        }
        return (a.t + b.t) / 2;
    }

    const Bewegung& motion;
    const Werkzeug& profile;
    Simplex& obstacle;
    double omega; // no point of the profile turns faster
    double minStep;
};

Bewegung::Bewegung() : Bewegung({0, 0, 0}, {0, 0, 1}, {5, 0, 0}, {0, 0, 1}) {}

Bewegung::Bewegung(const Vec3& startPoint, const Vec3& startAxis, const Vec3& endPoint, const Vec3& endAxis)
    : start(startPoint, startAxis),
      phi(std::atan2(len3(cross3(startAxis, endAxis)), dot3(startAxis, endAxis))), D(endPoint - startPoint) {
    start.rot = matmul3(AlignWithY(matvec3(start.rot, endAxis)), start.rot);
    start.invRot = transpose3(start.rot);
    start.trans = -matvec3(start.rot, startPoint);
    L = matvec3(start.rot, D);
    lenL = len3(L);
}

void Bewegung::FrameAt(double t, Tippunkt& frame) const {
    const Mat3 tilt = Tilt(t * phi);
    frame.rot = matmul3(tilt, start.rot);
    frame.invRot = transpose3(frame.rot);
    frame.trans = matvec3(tilt, start.trans - t * L);
    frame.origin = start.origin + t * D;
    frame.valid = true;
}

int Bewegung::ContactInterval(const Werkzeug& profile, Simplex& obstacle, double iv[2], double t0,
                              double t1) const {
    return Search(*this, profile, obstacle).Signed(iv, t0, t1);
}

int Bewegung::ContactIntervalUnsigned(const Werkzeug& profile, Simplex& obstacle, double iv[2], double t0,
                                      double t1) const {
    return Search(*this, profile, obstacle).Unsigned(iv, t0, t1);
}

} // namespace prof
