#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxException.h"

#include <cstdint>

class qxmeasuresException : public misc::qxException {
public:
    explicit qxmeasuresException(std::uint32_t id, const misc::qxException* inner = nullptr);
    [[noreturn]] void Raise() const override;
    // Clone() gives a plain qxException.
    misc::qxAutoPointer<misc::qxException> CloneAsOwnType() const;
};

namespace measures {

constexpr std::int32_t qxMetric = 1, qxInch = 2;

double GetScaleFactor(std::int32_t from, std::int32_t to);
double GetInchToMetricFactor();
double GetMetricToInchFactor();
std::uint32_t UnitsToIndex(std::int32_t units);
std::int32_t UnitsFromMetricFlag(bool metric);

// Base of everything whose numbers are lengths.
class qxMeasurable {
public:
    explicit qxMeasurable(std::int32_t units);
    qxMeasurable(const qxMeasurable&) = default;
    qxMeasurable& operator=(const qxMeasurable&) = default;
    virtual ~qxMeasurable() = default;

    // Multiplies the lengths by the factor; SetUnits stores the new units afterwards.
    virtual void Scale(std::int32_t units, const double& factor) = 0;

    std::int32_t GetUnits() const { return mUnits; }
    bool HasSameUnits(const qxMeasurable& other) const { return mUnits == other.mUnits; }
    // Rescales the lengths, or only relabels them when their values are to be kept.
    void SetUnits(std::int32_t units, bool keepValues);

private:
    std::int32_t mUnits;
};

} // namespace measures
using measures::qxMeasurable;
