/*
 * Declares the exception for collision checks that can't be set up or carried out.
 */
#pragma once
#include "misc/src/qxException.h"

class qxcollControlException : public misc::qxException {
public:
    enum Code : std::uint32_t {
        NoSurfaces = 4000,
        TooManyCubicles = 4001,
        UncoveredArea = 4002,
        NoMemoryForMesh = 4004,
        ToolIsMissing = 6501
    };

    explicit qxcollControlException(std::uint32_t code, const misc::qxException* inner = nullptr);
    // Throws by this class's static type, so that handlers for it match.
    [[noreturn]] void Raise() const override { throw *this; }
    // Clone() gives a plain qxException.
    void CloneAsOwnType(misc::qxAutoPointer<misc::qxException>& copy) const;
};
