#pragma once

namespace prof {

// Writes down when an obstacle touches the material of a hollow tool, into the arrays of a caller.
class MaterialIntervals {
public:
    MaterialIntervals(int capacity, double* ein, double* aus) : capacity(capacity), ein(ein), aus(aus) {}

    // Each does nothing when the obstacle is in contact already, or isn't.
    void Begin(double t) {
        if (open) return;
        open = true;
        if (count < capacity) ein[count] = t;
    }
    void End(double t) {
        if (!open) return;
        open = false;
        if (count < capacity) aus[count] = t;
        ++count;
    }
    // Their number, or minus the capacity when it was too small.
    int Result() const { return count > capacity ? -capacity : count; }

private:
    int capacity;
    double *ein, *aus;
    int count = 0;
    bool open = false;
};

} // namespace prof
