#include "collision/contact/Kante.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

namespace prof {

namespace {

// One end of an edge that a profile passes, with its contacts as far as they are known.
struct EdgeVertex {
    Vec3 p;
    Vec3 along; // where the edge leads from here
    double s;   // its place on the edge
    VertexHint hint{};
    bool asked = false;

    // Asks when the profile touches the end, and fixes entry and exit where the rest of the edge leads out of
    // the profile.
    void Ask(const Werkzeug& profile, const Vec3& d, EdgeEnd& in, EdgeEnd& out) {
        asked = true;
        hint.found = profile.PointTranslationInterval(Punkt(p), d, hint.t);
        if (hint.found == 0) return;
        Fix(profile, d, hint.t[0], 1, in);
        Fix(profile, d, hint.t[1], -1, out);
    }

private:
    void Fix(const Werkzeug& profile, const Vec3& d, double t, int contactSign, EdgeEnd& end) const {
        if (end.known || profile.SurfaceSide(p - t * d, along, d, contactSign) < 0) return;
        end = {t, true, s};
    }
};

} // namespace

Kante::Kante(const Vec3& a, const Vec3& b) : A(a), B(b), e(b - a), length(len3(e)) {
    if (!(length >= 1e-9)) throw KantenFehler();
}

double Kante::ParameterOf(const Vec3& x) const {
    return dot3(x - A, e) / dot3(e, e);
}

double Kante::Distance(const Tippunkt& frame, const Werkzeug& profile, Vec3& normal) {
    return frame.MeasureEdge(profile, *this, normal, endpointHint);
}

double Kante::DistanceWitness(const Tippunkt& frame, Werkzeug& profile, Vec3& witness) {
    return frame.MeasureEdgeWitness(profile, *this, witness, endpointHint);
}

double Kante::DistanceToPoint(const Vec3& q) const {
    const double s = ParameterOf(q);
    if (s < -1e-9) return len3(A - q);
    if (s > 1 + 1e-9) return len3(B - q);
    return len3(A + s * e - q);
}

int Kante::TranslationInterval(const Tippunkt& frame, const Werkzeug& profile, const Vec3& dLocal,
                               double iv[2]) {
    const Kante local(frame.ToLocalPoint(A), frame.ToLocalPoint(B));
    const Vec3& d = dLocal;
    Vec3 n = cross3(d, local.e);
    if (len3(n) < 1e-9) {
        // Along itself the edge passes like its end, only longer.
        if (profile.PointTranslationInterval(Punkt(local.A), d, iv) == 0) return 0;
        const double passing = local.length / len3(d);
        if (dot3(d, local.e) > 0)
            iv[1] += passing;
        else
            iv[0] -= passing;
        return 2;
    }

    // The edge moves in a plane; what it can touch is the profile's section with it.
    norm3(n);
    const double k = -dot3(local.A, n);
    Vec3 section;
    if (!profile.PlaneSectionPoint(n, k, section)) return 0;
    Vec3 across = cross3(d, n), inward = cross3(local.e, n);
    norm3(across);
    norm3(inward);
    const double mid = dot3(local.A + local.B, across) / 2;
    double a = dot3(local.A, across) - mid, b = dot3(local.B, across) - mid, s = dot3(section, across) - mid;
    if (a < 0) a = -a, b = -b, s = -s;

    EdgeEnd in, out;
    EdgeVertex first{local.A, local.e, 0}, second{local.B, -local.e, 1};
    // An end that the section reaches past must meet it, or the whole edge misses it. Flat profiles have
    // sections that reach just as far as an end.
    constexpr double rounding = 1e-9;
    if (s >= a - rounding) {
        first.Ask(profile, d, in, out);
        if (first.hint.found == 0) return 0;
    }
    if (s <= b + rounding && !(in.known && out.known)) {
        second.Ask(profile, d, in, out);
        if (second.hint.found == 0) return 0;
    }
    if (!first.asked && !(in.known && out.known)) first.Ask(profile, d, in, out);
    if (!second.asked && !(in.known && out.known)) second.Ask(profile, d, in, out);
    if (!(in.known && out.known)) {
        const EdgeQuery query{d, n, k, inward, -dot3(local.A, inward), section};
        profile.EdgeTranslationInterval(local, query, in, out, first.hint, second.hint);
    }
    iv[0] = in.t;
    iv[1] = out.t;
    return 2;
}

} // namespace prof
