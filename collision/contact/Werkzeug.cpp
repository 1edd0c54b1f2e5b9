/*
 * Helpers for profiles that work out when a moving contact point enters and leaves an edge, and on
 * which side of a rim a vector points. SetEdgeEnds finds both times and puts them in order;
 * SetEdgeEnd then fills in the ends that aren't known yet.
 */
#include "collision/contact/Werkzeug.h"

#include "collision/contact/Kante.h"
#include "collision/contact/ProfErrors.h"

#include <algorithm>
#include <utility>

namespace prof {

namespace {

void SetEdgeEnd(const Kante& edge, const Vec3& d, const EdgeContact& contact, double t, EdgeEnd& end,
                const char* complaint) {
    if (end.known) return;
    end.s = edge.ParameterOf(contact.point + t * d);
    // The contact may itself be a stretch whose middle lies beyond the edge: a half length of 2 on
    // an edge of 10 allows -0.2 to 1.2.
    const double tolerance = contact.halfLength / edge.length + 1e-9;
    if (!(end.s >= -tolerance && end.s <= 1 + tolerance)) {
        Diagnose("%s passt nicht: %.10f\n", complaint, end.s);
        throw WerkzeugFehler();
    }
    end.t = t;
}

} // namespace

void SetEdgeEnds(const Kante& edge, const EdgeQuery& query, EdgeContact a, EdgeContact b, EdgeEnd& in,
                 EdgeEnd& out) {
    const double speed = dot3(query.m, query.d);
    double tIn = -(dot3(a.point, query.m) + query.k2) / speed;
    double tOut = -(dot3(b.point, query.m) + query.k2) / speed;
    if (tIn > tOut) {
        std::swap(a, b);
        std::swap(tIn, tOut);
    }
    SetEdgeEnd(edge, query.d, a, tIn, in, "lambda_ein");
    SetEdgeEnd(edge, query.d, b, tOut, out, "lambda_aus");
}

int SideOfRim(const Vec3& v, const Vec3& normalA, const Vec3& normalB, const Vec3& d, int contactSign) {
    const double a = contactSign * dot3(d, normalA), b = contactSign * dot3(d, normalB);
    const double against = -1e-8 * len3(d);
    if ((a < against) == (b < against)) return std::max(SideOfNormal(v, normalA), SideOfNormal(v, normalB));
    // Of all the planes that touch the rim, those count that the motion crosses in the sense of the contact.
    Vec3 along = std::abs(b) * normalA + std::abs(a) * normalB;
    // The weights make this normal square to d: a = 0.6 and b = -0.8 give 0.8 * 0.6 - 0.6 * 0.8 =
    // 0.
    norm3(along);
    return std::max(SideOfNormal(v, a > b ? normalA : normalB), SideOfNormal(v, along));
}

} // namespace prof
