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

constexpr double kTouch = 1e-9;       // obstacles nearer than this touch
constexpr double kBracket = 1e-12;    // the width at which a search over the parameter ends
constexpr double kSmallStep = 1e-6;   // how far the smallest step may move a point of the profile
constexpr double kDrawBack = 1e-3;    // gaps below this are measured from a profile drawn back so far
constexpr double kOpposite = -0.9999; // the cosine between normals on different sides of a flat profile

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
        : motion(motion), profile(profile),
          obstacle(obstacle), axisOfTurn{motion.start.rot.m[0], motion.start.rot.m[1], motion.start.rot.m[2]},
          omega(motion.phi * profile.boundRadius) {
        const double speed = omega + motion.lenL;
        // Not a number or endless: nothing can be searched.
        if (!std::isfinite(speed) || !std::isfinite(dot3(motion.start.origin, motion.start.origin)))
            throw BewegungsFehler();
        minStep = speed > 0 ? std::max(kSmallStep / speed, kBracket) : 1;
    }

    int Signed(double iv[2], double t0, double t1) const {
        const Sample last = Sharpened(At(t1));
        if (IsClear(last) && t1 - FreeRange(last, -1) < t0) return 0;
        const Sample first = Sharpened(At(t0));
        if (!IsClear(first) || !IsClear(last)) {
            iv[0] = IsClear(first) ? BeginOfContact(first, last).t : t0;
            iv[1] = IsClear(last) ? BeginOfContact(last, first).t : t1;
            return 2;
        }
        const auto entry = FindContact(first, last);
        if (!entry) return 0;
        iv[0] = entry->t;
        iv[1] = BeginOfContact(last, entry->hit).t;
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
    // The beginning of a contact, and a sample that touches or penetrates behind it.
    struct Contact {
        double t;
        Sample hit;
    };
    // A clear sample and one on the other side of the obstacle, or on it.
    struct Passage {
        Sample clear, next;
    };

    Sample At(double t) const {
        Tippunkt frame;
        motion.FrameAt(t, frame);
        Sample sample{t, 0, {}};
        sample.distance = obstacle.Distance(frame, profile, sample.normal);
        if (std::isnan(sample.distance)) throw BewegungsFehler();
        return sample;
    }

    static bool IsClear(const Sample& sample) { return sample.distance > kTouch; }

    // Rounding turns the normal of a small gap, too far to look ahead along it. From a profile drawn back a
    // little the same gap shows its exact direction.
    Sample Sharpened(const Sample& sample) const {
        if (!IsClear(sample) || sample.distance >= kDrawBack) return sample;
        Tippunkt frame;
        motion.FrameAt(sample.t, frame);
        frame.origin = frame.origin - kDrawBack * sample.normal;
        frame.trans = -matvec3(frame.rot, frame.origin);
        Sample result = sample;
        result.distance = obstacle.Distance(frame, profile, result.normal);
        result.distance -= kDrawBack * dot3(sample.normal, result.normal);
        return IsClear(result) ? result : sample;
    }

    // How far the parameter can go on from a clear sample, towards sigma, before the profile can reach the
    // plane between it and the obstacle. The turn moves no point faster along the normal than omega times its
    // part across the axis of the turn.
    double FreeRange(const Sample& clear, double sigma) const {
        const double rate =
            sigma * dot3(clear.normal, motion.D) + omega * len3(cross3(clear.normal, axisOfTurn));
        return rate > 0 ? clear.distance / rate : std::numeric_limits<double>::infinity();
    }

    // How far the placed profile reaches along a direction.
    double Reach(const Vec3& direction, double t) const {
        const double length = len3(direction);
        if (length < 1e-6) return std::numeric_limits<double>::infinity();
        const Vec3 unit = direction * (1 / length);
        const Vec3 local = matvec3(Tilt(t * motion.phi), matvec3(motion.start.rot, unit));
        const double outside = 2 * profile.boundRadius + 1;
        Vec3 none;
        return dot3(direction, motion.start.origin + t * motion.D) +
               length * (outside - profile.PlaneDistance(outside * local, local, none));
    }

    // Whether a plane that turns from the gap at one sample into the gap at another keeps profile and
    // obstacle apart all the way. The obstacle never comes nearer to it than the line between both ends says,
    // and how far the profile reaches is cheap to see. Between two looks it reaches beyond the line between
    // them by a parabola at most.
    bool StaysClear(const Sample& a, const Sample& b) const {
        const double range = b.t - a.t;
        const Vec3 change = b.normal - a.normal;
        const double across =
            std::max(len3(cross3(a.normal, axisOfTurn)), len3(cross3(b.normal, axisOfTurn)));
        const double bend =
            std::max(0.0, range * range * motion.phi * omega * across - 2 * range * dot3(change, motion.D) +
                              2 * std::abs(range) * omega * len3(cross3(change, axisOfTurn)));
        const double obstacleA = a.distance + Reach(a.normal, a.t),
                     obstacleB = b.distance + Reach(b.normal, b.t);

        int looks = 100;
        const auto staysClear = [&](const auto& self, double s0, double gap0, double s1,
                                    double gap1) -> bool {
            const double roots = std::sqrt(gap0) + std::sqrt(gap1);
            if (bend * (s1 - s0) * (s1 - s0) / 2 < roots * roots) return true;
            if (--looks < 0) return false;
            const double s = (s0 + s1) / 2;
            const double gap =
                (1 - s) * obstacleA + s * obstacleB - Reach(a.normal + s * change, a.t + s * range);
            return gap > 0 && self(self, s0, gap0, s, gap) && self(self, s, gap, s1, gap1);
        };
        return staysClear(staysClear, 0, a.distance, 1, b.distance);
    }

    // The contact nearest to a between two clear samples.
    std::optional<Contact> FindContact(const Sample& a, const Sample& b) const {
        const double range = std::abs(b.t - a.t), sigma = b.t < a.t ? -1 : 1;
        const double free = FreeRange(a, sigma), freeBack = FreeRange(b, -sigma);
        if (range - free - freeBack <= minStep || StaysClear(a, b)) return {};
        const Sample middle = Sharpened(At(a.t + sigma * (free + range - freeBack) / 2));
        if (!IsClear(middle)) return BeginOfContact(a, middle);
        if (const auto contact = FindContact(a, middle)) return contact;
        return FindContact(middle, b);
    }

    Contact BeginOfContact(const Sample& clear, Sample hit) const {
        const double step = hit.t < clear.t ? -minStep : minStep;
        double t = Root(clear, hit);
        // A straight move meets a convex obstacle once. A turning tool can have touched it before, though
        // where it only skims the obstacle, one beginning is as good as another.
        for (int tries = 0; tries < 5 && omega > 0 && (t - step - clear.t) * step > 0; ++tries) {
            const Sample before = Sharpened(At(t - step));
            if (IsClear(before)) {
                const auto earlier = FindContact(clear, before);
                return earlier ? *earlier : Contact{t, hit};
            }
            hit = before;
            t = Root(clear, hit);
        }
        return {t, hit};
    }

    // Between a clear sample and one that touches or penetrates.
    double Root(Sample clear, Sample hit) const {
        while (hit.distance >= -kTouch && std::abs(hit.t - clear.t) > kBracket) {
            const Sample middle = At((clear.t + hit.t) / 2);
            if (middle.t == clear.t || middle.t == hit.t) break;
            (IsClear(middle) ? clear : hit) = middle;
        }
        if (hit.distance >= -kTouch) return (clear.t + hit.t) / 2;
        return Pegasus(clear.t, clear.distance, hit.t, hit.distance,
                       [&](double t) { return At(t).distance; });
    }

    // Where distances have no sign, a profile that has passed the obstacle shows it by the opposite normal.
    std::optional<Passage> AdvanceUnsigned(Sample clear, double sigma, double end) const {
        // Far away, rounding can keep a gap open where they touch.
        constexpr int mostSteps = 10000;
        for (int steps = 0; sigma * (end - clear.t) > 0; ++steps) {
            if (steps == mostSteps) return Passage{clear, clear};
            const double free = FreeRange(Sharpened(clear), sigma), step = std::max(free, minStep);
            if (free > sigma * (end - clear.t)) return {};
            const Sample next = At(sigma > 0 ? std::min(clear.t + step, end) : std::max(clear.t - step, end));
            if (!IsClear(next) || dot3(next.normal, clear.normal) < kOpposite) return Passage{clear, next};
            clear = next;
        }
        return {};
    }

    double UnsignedRoot(const Passage& passage) const {
        Sample a = passage.clear, b = passage.next;
        if (!IsClear(b)) return Root(a, b);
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
    Vec3 axisOfTurn;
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
