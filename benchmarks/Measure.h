#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <functional>
#include <vector>

// Prints the median time of a step, which is given its number, and the last answer. Takes about a second.
inline void Measure(const char* name, int triangles, const std::function<double(int)>& step) {
    using Clock = std::chrono::steady_clock;
    double answer = step(0);
    std::vector<double> times;
    const auto start = Clock::now();
    for (int k = 1; k < 2000 && (k < 8 || Clock::now() - start < std::chrono::seconds(1)); ++k) {
        const auto begin = Clock::now();
        answer = step(k);
        times.push_back(std::chrono::duration<double, std::micro>(Clock::now() - begin).count());
    }
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    char label[64];
    std::snprintf(label, sizeof label, triangles ? "%s %d" : "%s", name, triangles);
    std::printf("%-28s %12.2f us   %g\n", label, times[times.size() / 2], answer);
}
