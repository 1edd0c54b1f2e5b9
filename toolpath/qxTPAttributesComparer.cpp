/*
 * Compares two attribute sets key by key and gives a text line for each key whose presence or
 * value differs. The keys are template arguments, so ForEachKey drives both the comparison and the
 * name lookup.
 */
#include "toolpath/qxTPAttributesComparer.h"

#include "misc/src/NumberText.h"

namespace cadcam {
namespace {

using Key = qxTPAttributes::Key;

template<Key K> misc::qxstring GetValueText(const qxTPAttributes& attributes) {
    constexpr std::uint16_t decimals = 20;
    if (!attributes.HasAttribute<K>()) return "Attribute is empty";
    return misc::ToString(attributes.GetAttribute<K>(), decimals);
}

template<Key K> bool AttributeEquals(const qxTPAttributes& first, const qxTPAttributes& second) {
    const bool has = first.HasAttribute<K>();
    // Two absent attributes are equal, and one absent beside one present differs. The values are
    // read only when both sides have them.
    return has == second.HasAttribute<K>() && (!has || first.GetAttribute<K>() == second.GetAttribute<K>());
}

} // namespace

misc::qxstring GetAttributeName(std::int32_t key) {
    misc::qxstring name;
    // Turns a run-time key into a compile-time one by trying each in turn; without a match the
    // name stays empty and the call throws.
    qxTPAttributes::ForEachKey([&]<Key K>() {
        if (K == key) name = qxTPAttributes::Declaration<K>::Name;
    });
    if (name.IsEmpty()) throw misc::qxException(0, "String not found");
    return name;
}

std::vector<misc::qxstring> qxTPAttributesComparer::CompareAll(const qxTPAttributes& first,
                                                               const qxTPAttributes& second) {
    std::vector<misc::qxstring> lines;
    if (first.GetCount() == 0 && second.GetCount() == 0) return lines;
    qxTPAttributes::ForEachKey([&]<Key K>() {
        if (!AttributeEquals<K>(first, second))
            lines.push_back(GetAttributeName(K) + ":" + GetValueText<K>(first) + "->" +
                            GetValueText<K>(second));
    });
    return lines;
}

} // namespace cadcam
