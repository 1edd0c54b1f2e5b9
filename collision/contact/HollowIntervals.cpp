#include "collision/contact/Dreieck.h"
#include "collision/contact/Kante.h"
#include "collision/contact/ProfErrors.h"

namespace prof {

int Kante::PartSide(const HohlWerkzeugTeil&, const Motion&, double) {
    throw HohlWerkzeugTeilFehler();
}
int Kante::HollowIntervals(const HohlWerkzeugTeil&, const HohlWerkzeugTeil&, const Motion&, int, double*,
                           double*, double, double) {
    throw HohlWerkzeugTeilFehler();
}
int Dreieck::HollowIntervals(const HohlWerkzeugTeil&, const HohlWerkzeugTeil&, const Motion&, int, double*,
                             double*, double, double) {
    throw HohlWerkzeugTeilFehler();
}

} // namespace prof
