/*
 * Checks when qxMeasurable rescales its object on a change of units, and which units it refuses.
 */
#include "misc/src/qxMeasurable.h"

#include <gtest/gtest.h>
#include <vector>

namespace {

// Records the factors it is given, and can refuse to be scaled.
class Rod : public measures::qxMeasurable {
public:
    using qxMeasurable::qxMeasurable;
    void Scale(std::int32_t, const double& factor) override {
        if (refuse) throw misc::qxException(1, "refused");
        factors.push_back(factor);
    }
    std::vector<double> factors;
    bool refuse = false;
};

TEST(qxMeasurable, ConvertsOrRelabels) {
    Rod rod(measures::qxMetric);
    rod.SetUnits(measures::qxMetric, false);
    rod.SetUnits(measures::qxInch, false);
    rod.SetUnits(measures::qxMetric, true);
    // Metric to metric does not scale at all, metric to inch divides by 25.4, and relabelling with
    // true passes the factor 1.
    EXPECT_EQ(rod.factors, (std::vector<double>{1 / 25.4, 1.0}));

    rod.refuse = true;
    EXPECT_THROW(rod.SetUnits(measures::qxInch, false), misc::qxException);
    // Scaling comes before the new units are noted, so a failure leaves size and units in
    // agreement.
    EXPECT_EQ(rod.GetUnits(), measures::qxMetric);
}

TEST(qxMeasurable, RefusesUnknownUnits) {
    for (int units : {0, 3}) {
        try {
            Rod rod(units);
            FAIL();
        } catch (const qxmeasuresException& e) {
            EXPECT_EQ(e.GetErrorCode(), 2141u);
            EXPECT_EQ(e.GetMessage(), misc::qxstring("Unknown Units"));
        }
    }
    EXPECT_THROW(measures::GetScaleFactor(1, 3), qxmeasuresException);
}

} // namespace
