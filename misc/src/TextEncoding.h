#pragma once
#include <locale>

class qxCodecvt;

namespace misc {

enum class TextEncoding : int {
    Ascii = 0, // one byte per character
    Utf16 = 1  // low byte first, with a byte-order mark
};

// A classic locale whose files have that encoding.
std::locale LocaleOf(TextEncoding);
const qxCodecvt& ConversionOf(const std::locale&);

} // namespace misc
