/*
 * Keeps a table of turning tool holders, chosen by insert type and holder type, with nine metric
 * defaults and a list of rules for each. Construction runs SetDefaults, which looks up the entry,
 * converts its lengths to the chosen units, fills the parameters and ends in Validate. Validate
 * runs the entry's rules in order and throws the failure number of the first one broken. The same
 * rules also tell lengths from angles, so they steer the conversion of defaults and Scale as well.
 */
#include "geometry/core/qxMatrix.h"
#include "geometry/core/qxcadcamException.h"
#include "tools/qxTurningSolidDefinition.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace cadcam {

namespace {

// The values 0 to 8 serve directly as indexes into the parameters and defaults arrays, so the
// order must not change.
enum Letter { A, B, C, D, E, F, G, H, I };

// What a parameter has to be, or how it has to compare with others.
struct Rule {
    // The angle tests UpTo90 and UpTo360 differ at the lower end: zero fails the first and passes
    // the second.
    enum Test { Positive, Zero, UpTo90, UpTo360, Greater, HalfGreater, BelowDifference, Between };
    Test test;
    std::uint32_t failure;
    // Tests of a single parameter leave y and z at A, which keeps the indexes valid although their
    // values are ignored.
    Letter x, y = A, z = A;
};

constexpr Rule Positive(Letter x) {
    return {Rule::Positive, 2268, x};
}
constexpr Rule Zero(Letter x) {
    return {Rule::Zero, 2040, x};
}
// D, E, F and G are angles for some kinds and lengths for others, so a letter alone doesn't tell
// its unit; the kind's rules do.
constexpr Rule AngleD90{Rule::UpTo90, 2275, D}, AngleE90{Rule::UpTo90, 2269, E},
    AngleI90{Rule::UpTo90, 2054, I}, AngleD360{Rule::UpTo360, 2055, D}, AngleF360{Rule::UpTo360, 2270, F},
    AngleG360{Rule::UpTo360, 2056, G};
// The first letter must exceed the second. HalfCGreaterHalfD reports the same failure as CGreaterD
// but goes through a different tolerance.
constexpr Rule AGreaterB{Rule::Greater, 2271, A, B}, AGreaterD{Rule::Greater, 2273, A, D},
    BGreaterE{Rule::Greater, 2274, B, E}, CGreaterD{Rule::Greater, 2272, C, D},
    CGreaterF{Rule::Greater, 2044, C, F}, DGreaterC{Rule::Greater, 2046, D, C},
    HalfCGreaterHalfD{Rule::HalfGreater, 2272, C, D};
// The operands are x, then y and z: E < A - B, G < A - B, and D < F < C.
constexpr Rule ELessAMinusB{Rule::BelowDifference, 2047, E, A, B},
    GLessAMinusB{Rule::BelowDifference, 2048, G, A, B}, FBetweenDC{Rule::Between, 2049, F, D, C};

// The holders of one type for a range of insert types. The defaults are metric.
struct HolderKind {
    // Both ends are inclusive, so 4 and 7 cover insert types 4, 5, 6 and 7.
    std::uint32_t firstInsert, lastInsert;
    std::vector<std::uint32_t> types;
    // Entries left out of an initializer become zero, which is what the Zero rules of unused
    // parameters ask for.
    std::array<double, 9> defaults;
    // The order matters: when several rules are broken, the earliest one decides which failure the
    // caller sees.
    std::vector<Rule> rules;
};

const std::vector<HolderKind>& GetHolderKinds() {
    constexpr Rule a = Positive(A), b = Positive(B), c = Positive(C), d = Positive(D), e = Positive(E),
                   f = Positive(F), g = Positive(G), h = Positive(H);
    constexpr Rule noD = Zero(D), noE = Zero(E), noF = Zero(F), noG = Zero(G), noH = Zero(H), noI = Zero(I);
    // Built on the first call and kept until the program ends, so references to its entries stay
    // valid. The defaults of a new entry must satisfy its own rules, also after rounding to
    // inches, because SetDefaults validates them.
    static const std::vector<HolderKind> kinds{
        {0,
         0,
         {0},
         {100, 30, 26, 30, 10, 10},
         {a, b, c, noH, noI, AGreaterB, d, e, f, noG, DGreaterC, CGreaterF, BGreaterE}},
        {0, 0, {1}, {100, 30, 26, 30, 60}, {a, b, c, noH, noI, AGreaterB, d, AngleE90, noF, noG, DGreaterC}},
        {0, 0, {2}, {100, 30, 26}, {a, b, c, noH, noI, AGreaterB, noD, noE, noF, noG}},
        {0,
         0,
         {3},
         {100, 30, 26, 30, 60, 30},
         {a, b, c, noH, noI, AGreaterB, d, AngleE90, AngleF360, noG, DGreaterC}},
        {0,
         0,
         {8},
         {100, 70, 26, 30, 10, 10, 10},
         {a, b, c, noH, noI, AGreaterB, d, e, f, g, DGreaterC, CGreaterF, BGreaterE, ELessAMinusB,
          GLessAMinusB}},
        {1,
         3,
         {0},
         {100, 30, 26, 30, 55, 35},
         {a, b, c, AGreaterB, d, AngleE90, AngleF360, noG, noH, noI, DGreaterC}},
        {1,
         3,
         {1},
         {100, 30, 26, 30, 20, 20, 35},
         {a, b, c, AGreaterB, d, e, f, AngleG360, noH, noI, DGreaterC, CGreaterF, BGreaterE}},
        {1,
         3,
         {2},
         {100, 30, 26, 30, 60, 30},
         {a, b, c, AGreaterB, d, AngleE90, AngleF360, noG, noH, noI, DGreaterC}},
        {1,
         3,
         {3, 9},
         {100, 30, 26, 30, 20, 20, 30},
         {a, b, c, AGreaterB, d, e, f, AngleG360, noH, noI, DGreaterC, CGreaterF, BGreaterE}},
        {1, 3, {4}, {100, 30, 30}, {a, b, c, AGreaterB, noD, noE, noF, noG, noH, noI}},
        {1, 3, {5}, {100, 30, 30, 60}, {a, b, c, AGreaterB, AngleD90, noE, noF, noG, noH, noI}},
        {1, 3, {6}, {100, 30, 26, 30, 50}, {a, b, c, AGreaterB, d, AngleE90, noF, noG, noH, noI, DGreaterC}},
        {1,
         3,
         {8},
         {100, 30, 26, 30, 20, 20},
         {a, b, c, AGreaterB, f, e, AngleD360, noG, noH, noI, CGreaterF, BGreaterE}},
        {1,
         3,
         {10},
         {100, 30, 26, 30, 20, 20},
         {a, b, c, AGreaterB, d, e, f, noG, noH, noI, DGreaterC, CGreaterF, BGreaterE}},
        {4,
         7,
         {0},
         {100, 30, 30, 8, 45},
         {a, b, c, d, AGreaterB, AngleE90, noF, noG, noH, noI, HalfCGreaterHalfD}},
        {4,
         7,
         {1},
         {100, 30, 30, 8, 45, 26},
         {a, b, c, d, AGreaterB, AngleE90, f, noG, noH, noI, CGreaterD, FBetweenDC}},
        {4,
         7,
         {8},
         {100, 70, 26, 30, 20, 20, 3, 3, 20},
         {a, b, c, d, AGreaterB, e, f, g, h, AngleI90, DGreaterC, CGreaterF, ELessAMinusB}},
        {8,
         8,
         {0},
         {100, 30, 26, 6, 45},
         {a, b, c, d, noF, noG, noH, noI, AngleE90, AGreaterB, HalfCGreaterHalfD}},
        {8, 8, {1}, {100, 30, 26, 6, 45}, {a, b, c, d, noF, noG, noH, noI, AngleE90, AGreaterB, CGreaterD}},
        {8, 8, {2}, {100, 10, 20, 6}, {a, b, c, d, noF, noG, noH, noI, noE, AGreaterD}},
    };
    return kinds;
}

// The first match wins, so entries must not overlap in both insert range and type. Insert type 2
// with type 9 finds the entry listing 3 and 9; insert type 8 with type 3 has no entry and throws
// 2267.
const HolderKind& FindHolderKind(std::uint32_t insertType, std::uint32_t type) {
    if (insertType > 8) throw qxcadcamException(2264);
    for (const HolderKind& kind : GetHolderKinds())
        if (kind.firstInsert <= insertType && insertType <= kind.lastInsert &&
            std::ranges::count(kind.types, type))
            return kind;
    throw qxcadcamException(2267);
}

// Only lengths have to be positive; the other parameters are angles or have no meaning.
bool IsLength(const HolderKind& kind, Letter parameter) {
    // A Positive rule therefore does more than validate: it makes the parameter convert and scale.
    // With insert type 0, E is a length for type 0 but an angle for type 1.
    return std::ranges::any_of(kind.rules, [parameter](const Rule& rule) {
        return rule.test == Rule::Positive && rule.x == parameter;
    });
}

// Comparisons with NaN are false, so a NaN in a tested parameter breaks the rule instead of
// slipping through.
template<class T> bool Holds(const Rule& rule, const std::array<T, 9>& parameters) {
    constexpr T tolerance = qxTraits<T>::Eps;
    // The bounds of single precision are exact.
    constexpr T slack = std::is_same_v<T, double> ? T(1e-12) : T(0);
    const T x = parameters[rule.x], y = parameters[rule.y], z = parameters[rule.z];
    switch (rule.test) {
    case Rule::Positive:
        return x > tolerance;
    case Rule::Zero:
        return std::abs(x) <= tolerance;
    case Rule::UpTo90:
        return x - tolerance > 0 && x <= 90 + slack;
    case Rule::UpTo360:
        return x + tolerance >= 0 && x <= 360 + slack;
    case Rule::Greater:
        return x > y + tolerance;
    case Rule::HalfGreater:
        // Works in double even for float parameters. Halving both sides means C must exceed D by
        // more than twice the double tolerance.
        return double(x) / 2 > double(y) / 2 + qxTraits<double>::Eps;
    case Rule::BelowDifference:
        // With the defaults A 100, B 70 and E 10, the test is 10 < 30 and passes.
        return x < y - z - tolerance;
    case Rule::Between:
        // Strict on both sides: F 26 lies between D 8 and C 30.
        return x - tolerance > y && z - tolerance > x;
    }
    return false;
}

// Catalogues give inches with two decimals.
double ToCatalogueUnits(double length, std::int32_t units) {
    // Units other than metric count as inches. With a factor of 25.4, 100 becomes 3.937 and is
    // rounded to 3.94.
    return units == measures::qxMetric ? length
                                       : RoundToDecimals(length / measures::GetInchToMetricFactor(), 2);
}

} // namespace

template<class T>
qxTurningSolidDefinitionParameters<T>::qxTurningSolidDefinitionParameters(std::int32_t itsUnits,
                                                                          std::uint32_t itsInsertType,
                                                                          std::uint32_t itsType)
    : insertType(itsInsertType), type(itsType), units(itsUnits) {
    SetDefaults();
}

// Relies on insertType, type and units being set already and leaves them as they are; everything
// else is overwritten.
template<class T> void qxTurningSolidDefinitionParameters<T>::SetDefaults() {
    shankKind = 0;
    hand = 1;
    thickness = T(ToCatalogueUnits(10, units));
    parameters.fill(0);
    const HolderKind& kind = FindHolderKind(insertType, type);
    // Angles are copied unchanged, since converting 60 degrees like a length would give 2.36.
    for (const Letter i : {A, B, C, D, E, F, G, H, I})
        parameters[i] = T(IsLength(kind, i) ? ToCatalogueUnits(kind.defaults[i], units) : kind.defaults[i]);
    Validate();
}

template<class T> void qxTurningSolidDefinitionParameters<T>::Validate() const {
    for (const Rule& rule : FindHolderKind(insertType, type).rules)
        if (!Holds(rule, parameters)) throw qxcadcamException(rule.failure);
}

// Angles keep their values, so the shape stays similar: for insert type 0 and type 1, A to D grow
// with the factor while E stays 60. The units field is not changed and the rules are not run
// again.
template<class T> void qxTurningSolidDefinitionParameters<T>::Scale(double factor) {
    const HolderKind& kind = FindHolderKind(insertType, type);
    thickness *= T(factor);
    for (const Letter i : {A, B, C, D, E, F, G, H, I})
        if (IsLength(kind, i)) parameters[i] *= T(factor);
}

// The member templates are defined here, so other sources can link only against the types
// instantiated below.
template struct qxTurningSolidDefinitionParameters<float>;
template struct qxTurningSolidDefinitionParameters<double>;

} // namespace cadcam
