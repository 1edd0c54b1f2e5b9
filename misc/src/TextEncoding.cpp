#include "misc/src/TextEncoding.h"

#include "misc/src/qxCodecvt.h"

namespace misc {

std::locale LocaleOf(TextEncoding encoding) {
    // The locale deletes the facet; it is found as the standard one that it derives from.
    using Facet = std::codecvt<wchar_t, char, std::mbstate_t>;
    Facet* facet =
        encoding == TextEncoding::Utf16 ? static_cast<Facet*>(new qxUTF16LECodecvt) : new qxASCIICodecvt;
    return std::locale(std::locale::classic(), facet);
}

const qxCodecvt& ConversionOf(const std::locale& locale) {
    return dynamic_cast<const qxCodecvt&>(
        std::use_facet<std::codecvt<wchar_t, char, std::mbstate_t>>(locale));
}

} // namespace misc
