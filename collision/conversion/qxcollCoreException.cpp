/*
 * Supplies the fixed text for a numeric failure code and passes both to the raisable base,
 * together with an optional inner exception.
 */
#include "collision/conversion/qxcollCoreException.h"

namespace cc {
namespace {

// Returns string literals, so the pointer stays valid for the whole run. A code without a case
// keeps its number in the exception and gets the general text.
const char* GetText(std::uint32_t code) {
    switch (code) {
    case 2877:
        return "Internal Error: All determinants of triangle failed.";
    case 7000:
        return "Collision core exception";
    case 7001:
        return "collCore line cylinder collision error";
    case 7002:
        return "split no overflow";
    case 7003:
        return "tool is defined wrong";
    case 7004:
        return "Internal Error: Error on the offseted profile , number of points < 2 ";
    case 7005:
        return "Internal Error: The tool can not have gaps!!! ";
    default:
        return "Unknown error.";
    }
}

} // namespace

qxcollCoreException::qxcollCoreException(std::uint32_t code, const misc::qxException* inner)
    : qxRaisable(code, GetText(code), inner) {}

} // namespace cc
