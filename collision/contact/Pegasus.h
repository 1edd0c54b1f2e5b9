#pragma once
#include <cmath>

namespace prof {

// A zero of f between a and b, where its values fa and fb differ in sign: regula falsi that lowers the value
// of an end that stays. Stops at 1e-9 in f or 1e-12 in the parameter.
template<class Function> double Pegasus(double a, double fa, double b, double fb, Function f) {
    // A search takes about ten steps. The limit ends those that rounding keeps from closing in.
    for (int step = 0; step < 100 && std::abs(b - a) > 1e-12; ++step) {
        if (std::abs(fb) <= 1e-9) return b;
        const double t = b - (b - a) * fb / (fb - fa), ft = f(t);
        if (std::abs(ft) <= 1e-9) return t;
        if ((ft < 0) != (fb < 0)) {
            a = b;
            fa = fb;
        } else {
            fa *= fb / (fb + ft);
        }
        b = t;
        fb = ft;
    }
    return (a + b) / 2;
}

} // namespace prof
