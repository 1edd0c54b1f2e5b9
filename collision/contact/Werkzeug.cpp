#include "collision/contact/Werkzeug.h"

#include "collision/contact/Kante.h"
#include "collision/contact/ProfErrors.h"

#include <utility>

namespace prof {

namespace {

void SetEdgeEnd(const Kante& edge, const Vec3& d, const EdgeContact& contact, double t, EdgeEnd& end,
                const char* complaint) {
    if (end.known) return;
    end.s = edge.ParameterOf(contact.point + t * d);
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

} // namespace prof
