#include "misc/src/LowerCase.h"

#include <locale>

namespace misc {

qxstring ToLower(const qxstring& text) {
    const std::locale locale;
    const auto& characters = std::use_facet<std::ctype<wchar_t>>(locale);
    auto lower = text.Text();
    for (auto& unit : lower) unit = char16_t(characters.tolower(wchar_t(unit)));
    return lower;
}

} // namespace misc
