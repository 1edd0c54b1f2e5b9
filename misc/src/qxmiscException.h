#pragma once
#include "misc/src/qxException.h"

// The error of the foundation library: a number that selects one of its fixed texts.
class qxmiscException : public misc::qxRaisable<qxmiscException> {
public:
    enum Id : std::uint32_t {
        EndOfLogStream = 2018,
        EndOfOutputStream = 2149,
        ToStringFailed = 2576,
        StringTooBig = 2578,
        FromStringFailed = 2579,
        FileNotLoaded = 3601,
        NoContainer = 5503,
        UserBreak = 6000,
        ValueOutOfRange = 8006,
        Utf8NotSupported = 8007,
        IndexOutOfBounds = 10011,
        EndOfInputStream = 10012
    };
    explicit qxmiscException(std::uint32_t id, const misc::qxException* inner = nullptr);
};
