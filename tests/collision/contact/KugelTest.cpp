/*
 * Checks a ball of radius 2 with its lowest point at -1 against an outline of one half circle
 * about z = 1.
 */
#include "collision/contact/Kugel.h"

#include "collision/contact/ProfErrors.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>

using namespace prof;

namespace {

struct KugelTest : testing::Test {
    Kugel sphere{2, -1};
    Outline outline = Outline(-1).ArcTo(3, 0, 1, 0);
};

TEST_F(KugelTest, MeasuresDistances) {
    ExpectDistances(sphere, outline);
    ExpectTriangleDistances(sphere, outline);
}

TEST_F(KugelTest, FindsTranslations) {
    ExpectTranslations(sphere, outline);
}

} // namespace
