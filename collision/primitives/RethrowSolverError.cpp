/*
 * Gives the exception in flight a text by throwing it again inside a try block and matching its
 * type. Each listed solver error leaves as a CollCoreException with the code 7000, so the text
 * alone tells them apart. An exception of another type matches no handler and reaches the caller
 * unchanged.
 */
#include "collision/primitives/RethrowSolverError.h"

#include "collision/contact/ProfErrors.h"
#include "collision/primitives/qxCheckRes.h"

namespace cc {

namespace {

[[noreturn]] void Fail(const char* text) {
    throw CollCoreException(7000, text);
}

} // namespace

void RethrowSolverError() {
    // Derived classes before their bases, so that each has its own text.
    try {
        // Needs an exception that is being handled: without one, a bare throw ends the program
        // through std::terminate.
        throw;
    } catch (const prof::NichtAlsHohlWerkzeugTeilMoeglichFehler&) {
        Fail("Hollow tool could not be created.");
    } catch (const prof::HohlWerkzeugTeilFehler&) {
        Fail("Invalid hollow tool part.");
    } catch (const prof::BewegungsFehler&) {
        Fail("Invalid move.");
    } catch (const prof::DecreaseIntervalMayHelpFehler&) {
        Fail("Interval might be too big.");
    } catch (const prof::TranslationsFehler&) {
        Fail("Cannot translate tool.");
    } catch (const prof::DreiecksFehler&) {
        Fail("Invalid triangle operation.");
    } catch (const prof::KantenFehler&) {
        Fail("Invalid edge.");
    } catch (const prof::MathFehler&) {
        Fail("Invalid arithmetic operation.");
    } catch (const prof::TippunktFehler&) {
        Fail("Invalid tip point.");
    } catch (const prof::WerkzeugFehler&) {
        Fail("Cannot complete operation with specified tool.");
    } catch (const prof::SimplexFehler&) {
        Fail("Simplex error.");
    } catch (const prof::MotionFehler&) {
        Fail("Motion error.");
    }
}

} // namespace cc
