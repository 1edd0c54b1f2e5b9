#pragma once
#include "misc/src/qxException.h"

// A failure of the checker that has a code of its own. Raise and Clone of the base give a plain qxException.
class qxVemoCollisionCheckException : public qxException {
public:
    enum errorIDD : std::uint32_t {
        UnknownException = 1,
        InvalidCollisionPair = 52,
        ObjectNotAvailable = 138,
        VisitingAbstractClass = 177,
        CouldNotCreateCollisionObject = 189,
        ObjectDoesNotExist = 190,
        ProfileToleranceTooLarge = 191,
        InterpolationNotSupported = 192,
        NoCollisionPair = 193,
        InactiveObjectPair = 194
    };

    explicit qxVemoCollisionCheckException(errorIDD code, const qxException* previous = nullptr);
    // The first pair becomes the exception's own code and text, the others its first causes.
    explicit qxVemoCollisionCheckException(const std::vector<std::pair<unsigned long, qxstring>>& messageBits,
                                           const qxException* previous = nullptr);

protected:
    static void GetCodeMessage(errorIDD code, qxstring& text);
    void SetMessageBits(const std::vector<std::pair<unsigned long, qxstring>>& messageBits);
};

// Adds a detail, as a rule the ids of the objects concerned, as the first cause.
class qxCollisionCheckFormatException : public qxVemoCollisionCheckException {
public:
    qxCollisionCheckFormatException(errorIDD code, const qxstring& detail,
                                    const qxException* previous = nullptr);
};
