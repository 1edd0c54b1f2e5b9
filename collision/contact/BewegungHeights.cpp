#include "collision/contact/Bewegung.h"
#include "collision/contact/Pegasus.h"
#include "collision/contact/ProfErrors.h"
#include "geometry/core/qxScalarMath.h"

#include <algorithm>
#include <numbers>

namespace prof {

namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kLevel = 1e-9; // heights nearer than this to a level lie on it

// The parameters strictly between two others, in order.
class Extremes {
public:
    Extremes(double t0, double t1) : t0(t0), t1(t1) {}

    void Add(double t) {
        if (!(t0 < t && t < t1)) return;
        if (count == 3) Diagnose("KANN ICH MIR EIGENTLICH NICHT VORSTELLEN!!!!\n");
        if (count == kCapacity) return;
        int place = count++;
        for (; place > 0 && found[place - 1] > t; --place) found[place] = found[place - 1];
        found[place] = t;
    }
    // Every parameter at which the angle phi t equals this one, or the opposite one.
    void AddAngle(double angle, double phi) {
        for (double k = std::ceil((t0 * phi - angle) / kPi); angle + k * kPi < t1 * phi; ++k)
            Add((angle + k * kPi) / phi);
    }
    double* begin() { return found; }
    double* end() { return found + count; }

private:
    static constexpr int kCapacity = 4; // with both ends, a HeightTrack is full
    double t0, t1;
    double found[kCapacity];
    int count = 0;
};

// Below the slab -2, on its lower level -1, inside 0, on its upper level 1, above 2.
int Region(double z, double zlo, double zhi) {
    if (z < zlo - kLevel) return -2;
    if (z > zhi + kLevel) return 2;
    if (z <= zlo + kLevel) return -1;
    return z >= zhi - kLevel ? 1 : 0;
}

} // namespace

double Bewegung::HeightAt(double t, const Vec3& p) const {
    return mathdef::Cos(t * phi) * (p.z - t * L.z) - mathdef::Sin(t * phi) * (p.y - t * L.y);
}

HeightTrack Bewegung::HeightSamples(const Vec3& point, double t0, double t1) const {
    const Vec3 p = start.ToLocalPoint(point);
    Extremes extremes(t0, t1);
    // The height is extreme where the turn phi t points along q(t) or against it; q moves on a line.
    const Vec3 q{phi * p.z - L.y, -phi * p.y - L.z, 0}, move{-phi * L.z, phi * L.y, 0};
    const double speed = len2(move);
    if (phi == 0) {
        // A straight move has no extremes.
    } else if (std::hypot(L.y, L.z) < 1e-10) {
        if (std::hypot(p.y, p.z) >= 1e-10) extremes.AddAngle(std::atan2(q.y, q.x), phi);
    } else {
        const double nearest = -dot2(q, move) / (speed * speed);
        const Vec3 closest = lincomb2(1, q, nearest, move);
        const double side = (q.x * move.y - q.y * move.x) / speed; // the distance from the line, signed
        if (std::abs(side) < 1e-8) {
            extremes.AddAngle(std::atan2(move.y, move.x), phi);
            const bool known = std::any_of(extremes.begin(), extremes.end(),
                                           [&](double t) { return std::abs(t - nearest) < 1e-8; });
            if (!known) extremes.Add(nearest);
        } else {
            // The angle between the two, which is a multiple of pi at the extremes, and the places where it
            // turns.
            const double k = speed / side, direction = std::atan2(closest.y, closest.x);
            const auto angle = [&](double t) { return phi * t - direction - std::atan(k * (t - nearest)); };
            double ends[4] = {t0, t1, t1, t1};
            if (k > phi) {
                const double width = std::sqrt((k - phi) / (k * phi * k));
                ends[1] = std::clamp(nearest - width, t0, t1);
                ends[2] = std::clamp(nearest + width, t0, t1);
            }
            for (int piece = 0; piece < 3; ++piece) {
                const double a = ends[piece], b = ends[piece + 1], fa = angle(a), fb = angle(b);
                for (double j = std::ceil(std::min(fa, fb) / kPi); j * kPi <= std::max(fa, fb); ++j) {
                    if (a == b || fa == j * kPi) continue;
                    extremes.Add(Pegasus(a, fa - j * kPi, b, fb - j * kPi,
                                         [&](double t) { return angle(t) - j * kPi; }));
                }
            }
        }
    }

    HeightTrack track;
    const auto add = [&](int i, double t) { track.t[i] = t, track.z[i] = HeightAt(t, p); };
    add(0, t0);
    for (const double t : extremes) add(++track.n, t);
    add(++track.n, t1);
    return track;
}

SlabPieces Bewegung::HeightSlabIntervals(const Vec3& point, double t0, double t1, double zlo,
                                         double zhi) const {
    const Vec3 p = start.ToLocalPoint(point);
    const HeightTrack track = HeightSamples(point, t0, t1);
    SlabPieces pieces;
    auto* piece = pieces.p;

    int before = Region(track.z[0], zlo, zhi);
    bool inside = before == 0;
    if (inside) piece->tIn = t0, piece->zIn = track.z[0];
    for (int i = 0; i < track.n; ++i) {
        const int after = Region(track.z[i + 1], zlo, zhi);
        // Where this stretch passes a level: at its start when it starts there.
        const auto pass = [&](int side, double& t, double& z) {
            t = track.t[i], z = track.z[i];
            if (before == side) return;
            const double level = z = side < 0 ? zlo : zhi;
            t = Pegasus(track.t[i], track.z[i] - level, track.t[i + 1], track.z[i + 1] - level,
                        [&](double u) { return HeightAt(u, p) - level; });
        };
        if (!inside && ((before < 0 && after >= 0) || (before > 0 && after <= 0))) {
            pass(before < 0 ? -1 : 1, piece->tIn, piece->zIn);
            inside = true;
        }
        if (inside && std::abs(after) == 2) {
            pass(after / 2, piece->tOut, piece->zOut);
            inside = false;
            piece = pieces.p + ++pieces.n;
        }
        before = after;
    }
    if (inside) {
        piece->tOut = t1, piece->zOut = track.z[track.n];
        ++pieces.n;
    }
    return pieces;
}

} // namespace prof
