/*
 * Refuses input numbers that are infinite or not a number, by an exception that names the input,
 * before they reach any comparison.
 */
#pragma once
#include "qxVemoCollisionChecker/include/qxVemoTypes.h"

#include <algorithm>
#include <cmath>

// Types that aren't listed are taken as ranges and searched element by element, so nested lists
// work and an empty one passes.
template<class T> bool IsFinite(const T& value) {
    if constexpr (std::is_floating_point_v<T>)
        return std::isfinite(value);
    else if constexpr (std::is_same_v<T, qxTPoint3d<double>>)
        return IsFinite(value.x) && IsFinite(value.y) && IsFinite(value.z);
    else if constexpr (std::is_same_v<T, qxMatrix<float, 4, 4>>)
        return IsFinite(value.m);
    else
        return std::ranges::all_of(value, [](const auto& element) { return IsFinite(element); });
}

// Comparisons with a number that isn't finite would find everything free.
template<class... T> void RequireFinite(const qxstring& what, const T&... values) {
    if (!(IsFinite(values) && ...)) throw qxException(0, what + u": numbers have to be finite");
}
