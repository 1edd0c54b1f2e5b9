#pragma once
#include "misc/src/qxException.h"

// The code and the text of the library's exception that the call throws; -1 for none.
template<class Call> misc::qxExceptionRecord Thrown(Call call) {
    try {
        call();
    } catch (const qxException& error) {
        return {error.GetErrorCode(), error.GetMessage()};
    }
    return {std::uint32_t(-1), {}};
}

// Its text alone, empty when nothing is thrown.
template<class Call> std::string MessageOf(Call call) {
    return ToAnsi(Thrown(call).message);
}
