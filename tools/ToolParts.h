/*
 * Ties the single-bit flags of tool parts to their numbers and names. The position of a flag's bit
 * is its index in the table, so enum and table must keep the same order.
 */
#pragma once
#include <array>
#include <bit>
#include <cstdint>

namespace cadcam {

enum qxToolPartFlags : int {
    qxCuttingPartFlag = 1,
    qxNonCuttingPartFlag = 2,
    qxArborFlag = 4,
    qxHolderFlag = 8,
    qxAllPartsFlag = 15
};
constexpr qxToolPartFlags operator|(qxToolPartFlags a, qxToolPartFlags b) {
    return qxToolPartFlags(int(a) | int(b));
}

struct qxToolPartKind {
    qxToolPartFlags flag;
    std::uint8_t number; // 0 would be the whole tool
    const char16_t* name;
};

// From the tip upwards.
inline constexpr std::array<qxToolPartKind, 4> qxToolPartKinds{{{qxCuttingPartFlag, 1, u"Flute Part"},
                                                                {qxNonCuttingPartFlag, 2, u"Shaft Part"},
                                                                {qxArborFlag, 3, u"Arbor Part"},
                                                                {qxHolderFlag, 4, u"Holder Part"}}};

// For 4 there are two trailing zeros, which picks the arbor, number 3. A combination gives its
// lowest part, and 0 leads past the table, so at() throws.
constexpr const qxToolPartKind& GetKind(qxToolPartFlags singlePart) {
    return qxToolPartKinds.at(std::size_t(std::countr_zero(unsigned(singlePart))));
}

} // namespace cadcam
