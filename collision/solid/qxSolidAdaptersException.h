/*
 * The exception of the solid adapters, told apart by its code.
 */
#pragma once
#include "misc/src/qxException.h"

class qxSolidAdaptersException : public misc::qxException {
public:
    enum Code : std::uint32_t { InvalidObject = 6300, NotConvex = 6301, Rotated = 6302 };

    explicit qxSolidAdaptersException(std::uint32_t code, const misc::qxException* inner = nullptr);
    // Throws with this static type; the same statement in a base class would slice the object.
    [[noreturn]] void Raise() const override { throw *this; }
    // Clone() gives a plain qxException.
    void CloneAsOwnType(misc::qxAutoPointer<misc::qxException>& copy) const;
};
