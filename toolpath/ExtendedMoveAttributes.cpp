/*
 * Defines when two attributes of a machine move are equal. The kinds compare themselves, some
 * exactly and the arc within a tolerance, and AreEqual finds the right comparison for two
 * attributes known by their base class alone. To do so it sends a comparer that holds the first
 * attribute to the second one.
 */
#include "toolpath/ExtendedMoveAttributes.h"

#include <algorithm>
#include <cmath>

// The tolerance is absolute. From 16 upwards neighbouring floats are at least 1.9e-6 apart, so
// there it comes down to equality. Not a number is near nothing.
static bool AreNear(float a, float b) {
    constexpr float tolerance = 1e-6f;
    return std::abs(a - b) <= tolerance;
}
static bool AreNear(const qxTPoint3d<float>& a, const qxTPoint3d<float>& b) {
    return AreNear(a.x, b.x) && AreNear(a.y, b.y) && AreNear(a.z, b.z);
}

bool qxKeepPartsAttribute::operator==(const qxKeepPartsAttribute& other) const {
    const auto sameEnds = [](const auto& a, const auto& b) {
        return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint();
    };
    return this == &other ||
           (mPoints == other.mPoints &&
            std::equal(mLines.begin(), mLines.end(), other.mLines.begin(), other.mLines.end(), sameEnds) &&
            mName == other.mName && mFlag == other.mFlag);
}

// Nearness does not chain: with 0, 8e-7 and 1.6e-6 as first values, neighbours are equal but the
// two ends are not.
bool qxArcAttribute::operator==(const qxArcAttribute& other) const {
    return this == &other ||
           (AreNear(mFirstPoint, other.mFirstPoint) && AreNear(mSecondPoint, other.mSecondPoint) &&
            mFirstFlag == other.mFirstFlag && AreNear(mSecondValue, other.mSecondValue) &&
            AreNear(mFirstValue, other.mFirstValue));
}

bool qxChuckJawsStateChangeAttribute::operator==(const qxChuckJawsStateChangeAttribute& other) const {
    return mNames == other.mNames && mSecondName == other.mSecondName && mState == other.mState &&
           mFirstName == other.mFirstName;
}

void qxShortestPathRotationAttribute::AddNames(const std::list<qxstring>& names) {
    std::copy_if(names.begin(), names.end(), std::back_inserter(mNames),
                 [](const qxstring& name) { return !name.IsEmpty(); });
}

namespace {

struct qxExtendedMoveAttributeComparer : qxExtendedMoveAttributeVisitor {
    const qxExtendedMoveAttribute& other;
    bool result = false;

    explicit qxExtendedMoveAttributeComparer(const qxExtendedMoveAttribute& attribute) : other(attribute) {}
    template<class Attribute> void Compare(const Attribute& attribute) {
        const auto* const same = dynamic_cast<const Attribute*>(&other);
        // The customer attribute has no operator==, so the kind alone decides, and if constexpr
        // keeps the comparison from being compiled for it.
        if constexpr (std::is_same_v<Attribute, qxCustomerMoveAttribute>)
            result = same;
        else
            result = same && attribute == *same;
    }
    void Visit(const qxShortestPathRotationAttribute& x) override { Compare(x); }
    void Visit(const qxCustomerMoveAttribute& x) override { Compare(x); }
    void Visit(const qxChuckJawsStateChangeAttribute& x) override { Compare(x); }
    void Visit(const qxArcAttribute& x) override { Compare(x); }
    void Visit(const qxThreadAttribute& x) override { Compare(x); }
    void Visit(const qxAdditionalInfoAttribute& x) override { Compare(x); }
    void Visit(const qxKeepPartsAttribute& x) override { Compare(x); }
    // Reached by a kind that has no overload of its own and so falls back to its base class.
    void Visit(const qxExtendedMoveAttribute&) override {
        throw misc::qxException(0, u"Cannot visit abstract class");
    }
};

} // namespace

bool AreEqual(const qxExtendedMoveAttribute& a, const qxExtendedMoveAttribute& b) {
    qxExtendedMoveAttributeComparer comparer(a);
    b.AcceptVisitor(comparer);
    return comparer.result;
}
