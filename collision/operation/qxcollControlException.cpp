/*
 * Gives each error code of the collision check its message and lets the exception be copied
 * without losing its class.
 */
#include "collision/operation/qxcollControlException.h"

static const char* MessageOf(std::uint32_t code) {
    switch (code) {
    case qxcollControlException::NoSurfaces:
        return "No surfaces for collision checking are found.";
    case qxcollControlException::TooManyCubicles:
        return "Internal Error. Number of cubicles are more than allowed";
    case qxcollControlException::UncoveredArea:
        return "Internal Error. Cubicles for collision checking do not cover the whole area.";
    case qxcollControlException::NoMemoryForMesh:
        return "Internal Error. Unknown exception by allocating memory for mesh";
    case qxcollControlException::ToolIsMissing:
        return "qxTool must be set before setting toolinfo";
    }
    // The constructor takes any number, so codes outside the enum end here.
    return "Unknown error.";
}

qxcollControlException::qxcollControlException(std::uint32_t code, const misc::qxException* inner)
    : misc::qxException(code, MessageOf(code), inner) {}

void qxcollControlException::CloneAsOwnType(misc::qxAutoPointer<misc::qxException>& copy) const {
    // The copy constructor of this class is used, so a later Raise on the copy throws a
    // qxcollControlException again.
    copy = misc::qxAutoPointer<misc::qxException>(new qxcollControlException(*this));
}
