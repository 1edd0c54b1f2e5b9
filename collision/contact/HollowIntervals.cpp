/*
 * Computes when the material of a moving hollow tool touches an obstacle, as intervals in ein and
 * aus, and on which side of one wall an obstacle lies at a given time. Contact with the outer wall
 * bounds the search, and contact with the inner wall's solid splits it into a part before, a part
 * to sweep and a part after. The sweep cuts its part where a vertex changes its level and takes
 * away the time the obstacle spends in the hole. The side of a wall comes from distances and edge
 * crossings at one moment instead.
 */
#include "collision/contact/Dreieck.h"
#include "collision/contact/HohlWerkzeugTeil.h"
#include "collision/contact/Kante.h"
#include "collision/contact/Kreisscheibe.h"
#include "collision/contact/MaterialIntervals.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

#include <algorithm>
#include <iterator>

// Points, edges and triangles against a hollow tool: an outer wall minus an inner one, both between the same
// two heights. The hole is open at its ends.
namespace prof {
namespace {

constexpr double kGap = 1e-7; // intervals and gaps shorter than this don't count
// How far a height may be inside the bottom or top and still count as on it.
constexpr double kOnBand = 1e-9;

// The order of the values matters: std::min and std::max of two levels tell whether an edge goes
// below or above the band.
enum Level { Below = -1, Within = 0, Above = 1 }; // of a vertex, in respect of the tool's band of heights

struct Interval {
    double t[2] = {0, 0};
    bool found = false;
    bool Counts() const { return found && t[1] - t[0] >= kGap; }
};

// When a vertex changes its level, during the contact with the inner wall's solid.
struct LevelTrack {
    // Room for one entry at the start, two for each piece and one at the end, so 3 pieces would
    // need 8. Add relies on this and doesn't check.
    static constexpr int Most = 2 * int(std::size(SlabPieces().p)) + 2;
    int count = 0;
    double t[Most];
    Level level[Most]; // from t on

    // Lists the levels in order of time. For a hole contact over [2, 8] and a vertex that enters
    // the band from below at 3 and leaves through the top at 5, the entries are Below at 2, Within
    // at 3, Above at 5 and Above at 8.
    LevelTrack(const Vec3& p, const HohlWerkzeugTeil& inner, const Motion& motion, const Interval& hole) {
        const double bottom = inner.BottomHeight(), top = inner.TopHeight(), in = hole.t[0], out = hole.t[1];
        const auto outside = [bottom](double z) { return z <= bottom + kOnBand ? Below : Above; };
        const SlabPieces pieces = motion.HeightSlabIntervals(p, in, out, bottom, top);
        if (pieces.n == 0) {
            Tippunkt frame;
            motion.FrameAt(in, frame);
            const double z = frame.ToLocalPoint(p).z;
            // Without a piece the vertex never is in the band, so a height well inside it
            // contradicts the search.
            if (z > bottom + kOnBand && z < top - kOnBand) throw HohlWerkzeugTeilFehler();
            Add(in, outside(z));
        } else if (in < pieces.p[0].tIn - 1e-12) {
            // The height at which the vertex enters tells on which side it was before.
            Add(in, outside(pieces.p[0].zIn));
        }
        for (int i = 0; i < pieces.n; ++i) {
            Add(pieces.p[i].tIn, Within);
            Add(pieces.p[i].tOut, outside(pieces.p[i].zOut));
        }
        // Repeats the last level so that the track reaches the end of the contact, up to which the
        // sweep has to run.
        if (t[count - 1] < out) Add(out, level[count - 1]);
    }
    // The last change at or before the time decides; before the first entry, the first level
    // holds.
    Level At(double time) const {
        int i = 0;
        while (i + 1 < count && t[i + 1] <= time) ++i;
        return level[i];
    }

private:
    void Add(double time, Level newLevel) {
        t[count] = time;
        level[count++] = newLevel;
    }
};

// Serves a single query: it keeps references and the caller's vertex array, which must live as
// long as it does. The two discs fill the open ends of the hole, so an edge that meets one passes
// through that opening.
class HollowContact {
public:
    HollowContact(Simplex& obstacle, const Vec3* vertices, int count, const HohlWerkzeugTeil& outer,
                  const HohlWerkzeugTeil& inner, const Motion& motion)
        : obstacle(obstacle), vertices(vertices), count(count), outer(outer), inner(inner), motion(motion),
          bottomDisc(inner.BottomRadius(), inner.BottomHeight()),
          topDisc(inner.TopRadius(), inner.TopHeight()) {}

    // With an outer contact over [0, 10] and an inner one over [3, 7], this looks for material in
    // [0, 3], sweeps [3, 7] and looks again from there to 10. Begin and End are called without
    // keeping track of whether an interval is open.
    int FindMaterial(int capacity, double* ein, double* aus, double t0, double t1) {
        MaterialIntervals material(capacity, ein, aus);
        const Interval whole = Contact(outer, obstacle, t0, t1);
        if (!whole.found) return 0;
        const Interval hole = Contact(inner, obstacle, whole.t[0], whole.t[1]);
        if (!hole.found) {
            material.Begin(whole.t[0]);
            material.End(whole.t[1]);
            return material.Result();
        }
        if (whole.t[0] < hole.t[0] - kGap) {
            const Interval opening = ContactThatMustBe(whole.t[0], hole.t[0]);
            material.Begin(opening.t[0]);
            // Material that lasts until the hole contact starts is left open, for the sweep to
            // carry on or to end.
            if (opening.t[1] < hole.t[0] - kGap) material.End(opening.t[1]);
        }
        const double last = SweepHole(hole, material);
        if (whole.t[1] - kGap <= last) {
            material.End(whole.t[1]);
        } else {
            const Interval closing = ContactThatMustBe(last, whole.t[1]);
            // Material left open by the sweep runs on into the closing contact, unless there is a
            // gap between them.
            if (last < closing.t[0] - kGap) material.End(last);
            material.Begin(closing.t[0]);
            material.End(closing.t[1]);
        }
        return material.Result();
    }

private:
    Interval Contact(const HohlWerkzeugTeil& part, Simplex& simplex, double from, double to) const {
        Interval result;
        result.found = part.ContactInterval(motion, simplex, result.t, from, to) != 0;
        return result;
    }
    Interval ContactThatMustBe(double from, double to) const {
        const Interval result = Contact(outer, obstacle, from, to);
        // The span holds the start or the end of the whole contact, so finding nothing contradicts
        // the first search.
        if (!result.found) throw HohlWerkzeugTeilFehler();
        return result;
    }

    // Between two changes of a level, in halves: a search finds one contact only where the obstacle leaves a
    // wall and meets it again. Returns where the sweep ended.
    double SweepHole(const Interval& hole, MaterialIntervals& material) {
        double times[3 * LevelTrack::Most];
        int n = 0;
        // A track can't be made without a vertex, so for points and edges the spare ones repeat
        // the last vertex. They are never read.
        LevelTrack tracks[3] = {Track(0, hole), Track(1, hole), Track(2, hole)};
        for (int v = 0; v < count; ++v) n = int(std::copy_n(tracks[v].t, tracks[v].count, times + n) - times);
        std::sort(times, times + n);
        double last = times[0];
        for (int i = 1; i < n; ++i) {
            const double from = last, to = times[i], middle = (from + to) / 2;
            // Leaves last where it is, so a short piece joins the next one: the times 0, 5e-8 and
            // 2 give a single piece from 0 to 2.
            if (to - from < kGap) continue;
            Level levels[3];
            for (int v = 0; v < count; ++v) levels[v] = tracks[v].At(middle);
            Sweep(from, middle, levels, material);
            Sweep(middle, to, levels, material);
            last = to;
        }
        return last;
    }
    LevelTrack Track(int vertex, const Interval& hole) const {
        return {vertices[std::min(vertex, count - 1)], inner, motion, hole};
    }

    // Within one half, material is the contact with the outer wall less the stay in the hole. In
    // the half [0, 4], with the outer contact over [1, 4] and the stay over [2, 3], it ends at 0,
    // begins at 1, ends at 2 and begins again at 3.
    void Sweep(double from, double to, const Level* levels, MaterialIntervals& material) {
        const bool isBeyondBand = levels[0] != Within && std::all_of(levels, levels + count,
                                                                     [&](Level l) { return l == levels[0]; });
        const Interval solid = isBeyondBand ? Interval() : Contact(outer, obstacle, from, to);
        // The least length is relative to the half: one that lasts 2 needs a contact of 2e-7.
        if (!solid.found || solid.t[1] - solid.t[0] < (to - from) * kGap) return material.End(from);
        if (from < solid.t[0] - kGap) material.End(from);
        const Interval inside = FindStayInHole(Contact(inner, obstacle, solid.t[0], solid.t[1]), levels);
        if (!inside.Counts()) {
            material.Begin(solid.t[0]);
        } else {
            if (inside.t[0] - kGap > solid.t[0]) material.Begin(solid.t[0]);
            material.End(inside.t[0]);
            if (inside.t[1] < solid.t[1] - kGap) material.Begin(inside.t[1]);
        }
        // Contact that lasts to the end of the half stays open, for the next half or FindMaterial
        // to deal with.
        if (solid.t[1] < to - kGap) material.End(solid.t[1]);
    }

    // An obstacle lies in the hole when its vertices between the heights do, and when its edges leave through
    // the open ends.
    Interval FindStayInHole(Interval stay, const Level* levels) const {
        for (int v = 0; v < count && stay.Counts(); ++v) {
            // For a lone point the stay already is the vertex's own contact with the inner wall.
            if (levels[v] != Within || count == 1) continue;
            Punkt vertex(vertices[v]);
            stay = Contact(inner, vertex, stay.t[0], stay.t[1]);
        }
        // Three edges for a triangle, one for an edge and none for a point, whose stay is returned
        // unchanged.
        for (int v = 0; v < (count == 3 ? 3 : count - 1) && stay.Counts(); ++v) {
            const int w = (v + 1) % count;
            if (levels[v] == levels[w]) continue;
            Kante edge(vertices[v], vertices[w]);
            // An edge from Below to Above has to pass both discs, the second one during the time
            // the first has left.
            if (std::min(levels[v], levels[w]) == Below) stay = Passes(bottomDisc, edge, stay);
            if (std::max(levels[v], levels[w]) == Above && stay.Counts()) stay = Passes(topDisc, edge, stay);
        }
        return stay;
    }
    Interval Passes(const Kreisscheibe& disc, Kante& edge, const Interval& during) const {
        Interval result;
        result.found = motion.ContactIntervalUnsigned(disc, edge, result.t, during.t[0], during.t[1]) != 0;
        return result;
    }

    Simplex& obstacle;
    const Vec3* vertices;
    int count;
    const HohlWerkzeugTeil &outer, &inner;
    const Motion& motion;
    Kreisscheibe bottomDisc, topDisc;
};

// Whether the line through two points passes a height within a radius of the axis.
bool CrossesWithin(const Vec3& a, const Vec3& b, double z, double radius) {
    // The heights of a and b must differ, which holds for ends on different levels. With a.z = -2,
    // b.z = 6 and z = 0, s is 0.25 and the point is 3/4 a + 1/4 b.
    const double s = (z - a.z) / (b.z - a.z);
    return len2(lincomb3(1 - s, a, s, b)) <= radius;
}

// -1 when the obstacle is clear of the wall's solid, 1 when that holds all of it between its heights, else 0.
int FindPartSide(Simplex& obstacle, const Vec3* vertices, int count, const HohlWerkzeugTeil& part,
                 const Motion& motion, double t) {
    if (part.DistanceAt(t, motion, obstacle) > 0) return -1;
    const double bottom = part.BottomHeight(), top = part.TopHeight();
    Tippunkt frame;
    motion.FrameAt(t, frame);
    Vec3 local[3];
    Level levels[3];
    for (int i = 0; i < count; ++i) {
        local[i] = frame.ToLocalPoint(vertices[i]);
        // Here the two heights themselves belong to the band, with no tolerance.
        levels[i] = local[i].z < bottom ? Below : local[i].z > top ? Above : Within;
    }
    // The distance reported contact, which an obstacle wholly below or wholly above the wall can't
    // have.
    if (levels[0] != Within && std::all_of(levels, levels + count, [&](Level l) { return l == levels[0]; }))
        throw HohlWerkzeugTeilFehler();
    for (int i = 0; i < count; ++i) {
        Punkt vertex(vertices[i]);
        // One vertex in the band but outside the solid is enough for the obstacle to be only
        // partly held; a mere touch still counts as held.
        if (levels[i] == Within && part.DistanceAt(t, motion, vertex) > 0) return 0;
    }
    // Of the rest, the solid is convex: it holds what lies in the band when it holds the edges' ends there.
    for (int i = 0; i < (count == 3 ? 3 : count - 1); ++i) {
        const int j = (i + 1) % count;
        if (levels[i] == levels[j]) continue;
        const Level lowest = std::min(levels[i], levels[j]), highest = std::max(levels[i], levels[j]);
        if (lowest == Below && !CrossesWithin(local[i], local[j], bottom, part.BottomRadius())) return 0;
        if (highest == Above && !CrossesWithin(local[i], local[j], top, part.TopRadius())) return 0;
    }
    return 1;
}

} // namespace

int Punkt::HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                           int capacity, double* ein, double* aus, double t0, double t1) {
    return HollowContact(*this, &p, 1, outer, inner, motion).FindMaterial(capacity, ein, aus, t0, t1);
}

int Kante::PartSide(const HohlWerkzeugTeil& part, const Motion& motion, double t) {
    const Vec3 ends[2] = {A, B};
    return FindPartSide(*this, ends, 2, part, motion, t);
}

int Kante::HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                           int capacity, double* ein, double* aus, double t0, double t1) {
    // HollowContact keeps a pointer to this copy, which lasts until the search has returned.
    const Vec3 ends[2] = {A, B};
    return HollowContact(*this, ends, 2, outer, inner, motion).FindMaterial(capacity, ein, aus, t0, t1);
}

int Dreieck::PartSide(const HohlWerkzeugTeil& part, const Motion& motion, double t) {
    return FindPartSide(*this, P, 3, part, motion, t);
}

int Dreieck::HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner,
                             const Motion& motion, int capacity, double* ein, double* aus, double t0,
                             double t1) {
    return HollowContact(*this, P, 3, outer, inner, motion).FindMaterial(capacity, ein, aus, t0, t1);
}

} // namespace prof
