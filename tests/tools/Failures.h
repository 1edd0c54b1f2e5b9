#pragma once
#include "misc/src/qxException.h"

#include <vector>

// The codes of an error and of its causes, nearest first; none when the function returns.
template<class Function> std::vector<std::uint32_t> GetFailures(Function&& function) {
    try {
        function();
    } catch (const misc::qxException& e) {
        std::vector<std::uint32_t> codes{e.GetErrorCode()};
        for (const auto& cause : e.GetInnerExceptions()) codes.push_back(cause.code);
        return codes;
    }
    return {};
}
