#include "misc/src/qxMeasurable.h"

namespace {

constexpr std::uint32_t UnknownUnits = 2141, UndefinedScaleFactor = 2146;

const char* MessageOf(std::uint32_t id) {
    switch (id) {
    case UnknownUnits:
        return "Unknown Units";
    case UndefinedScaleFactor:
        return "Undefined ScaleFactor";
    }
    return "Unknown error.";
}

void CheckUnits(std::int32_t units) {
    if (units != measures::qxMetric && units != measures::qxInch) throw qxmeasuresException(UnknownUnits);
}

} // namespace

qxmeasuresException::qxmeasuresException(std::uint32_t id, const misc::qxException* inner)
    : misc::qxException(id, MessageOf(id), inner) {}

void qxmeasuresException::Raise() const {
    throw qxmeasuresException(*this);
}

misc::qxAutoPointer<misc::qxException> qxmeasuresException::CloneAsOwnType() const {
    return misc::qxAutoPointer<misc::qxException>(new qxmeasuresException(*this));
}

namespace measures {

double GetInchToMetricFactor() {
    return 25.4;
}

double GetMetricToInchFactor() {
    return 0.03937007874015748;
}

double GetScaleFactor(std::int32_t from, std::int32_t to) {
    if (from == to) return 1.0;
    if (from == qxMetric && to == qxInch) return GetMetricToInchFactor();
    if (from == qxInch && to == qxMetric) return GetInchToMetricFactor();
    throw qxmeasuresException(UndefinedScaleFactor);
}

std::uint32_t UnitsToIndex(std::int32_t units) {
    CheckUnits(units);
    return units == qxMetric ? 0 : 1;
}

std::int32_t UnitsFromMetricFlag(bool metric) {
    return metric ? qxMetric : qxInch;
}

qxMeasurable::qxMeasurable(std::int32_t units) : mUnits(units) {
    CheckUnits(units);
}

void qxMeasurable::SetUnits(std::int32_t units, bool keepValues) {
    if (units == mUnits) return;
    CheckUnits(units);
    const double factor = keepValues ? 1.0 : GetScaleFactor(mUnits, units);
    Scale(units, factor);
    mUnits = units;
}

} // namespace measures
