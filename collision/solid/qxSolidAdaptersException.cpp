/*
 * Gives each error code of the solid adapters its fixed text, which the constructor hands to the
 * base class together with the code and an optional inner exception.
 */
#include "collision/solid/qxSolidAdaptersException.h"

static const char* MessageOf(std::uint32_t code) {
    switch (code) {
    case qxSolidAdaptersException::InvalidObject:
        return "At least one of the objects is invalid.";
    case qxSolidAdaptersException::NotConvex:
        return "At least one of the objects is not convex.";
    case qxSolidAdaptersException::Rotated:
        return "At least one of the objects is rotated, and must not be.";
    }
    // Codes outside the enumeration are accepted too and get this text.
    return "Unknown error.";
}

qxSolidAdaptersException::qxSolidAdaptersException(std::uint32_t code, const misc::qxException* inner)
    : misc::qxException(code, MessageOf(code), inner) {}

void qxSolidAdaptersException::CloneAsOwnType(misc::qxAutoPointer<misc::qxException>& copy) const {
    copy = misc::qxAutoPointer<misc::qxException>(new qxSolidAdaptersException(*this));
}
