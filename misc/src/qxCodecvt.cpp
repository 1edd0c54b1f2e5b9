#include "misc/src/qxCodecvt.h"

#include <algorithm>

template<class Base>
auto qxByteConversion<Base>::do_out(state_type&, const intern_type* from, const intern_type* fromEnd,
                                    const intern_type*& fromNext, extern_type* to, extern_type* toEnd,
                                    extern_type*& toNext) const -> result {
    while (from < fromEnd && to < toEnd && *from >= 0 && *from <= 0xFF) *to++ = extern_type(*from++);
    fromNext = from;
    toNext = to;
    return from == fromEnd ? Base::ok : to == toEnd ? Base::partial : Base::error;
}

template<class Base>
auto qxByteConversion<Base>::do_in(state_type&, const extern_type* from, const extern_type* fromEnd,
                                   const extern_type*& fromNext, intern_type* to, intern_type* toEnd,
                                   intern_type*& toNext) const -> result {
    while (from < fromEnd && to < toEnd) *to++ = static_cast<unsigned char>(*from++);
    fromNext = from;
    toNext = to;
    return from == fromEnd ? Base::ok : Base::partial;
}

template<class Base>
int qxByteConversion<Base>::do_length(state_type&, const extern_type* from, const extern_type* end,
                                      std::size_t max) const {
    return int(std::min(max, std::size_t(end - from)));
}

template class qxByteConversion<std::codecvt<wchar_t, char, std::mbstate_t>>;
template class qxByteConversion<qxCodecvt>;

namespace {

constexpr wchar_t LineFeed = 0x0A, CarriageReturn = 0x0D, ControlZ = 0x1A;

wchar_t UnitAt(const char* bytes) {
    return wchar_t(static_cast<unsigned char>(bytes[0]) | static_cast<unsigned char>(bytes[1]) << 8);
}

} // namespace

auto qxUTF16LECodecvt::ConvertChar(intern_type character, extern_type*& to, extern_type* toEnd) const
    -> result {
    if (character == ControlZ || character < 0 || character > 0xFFFF) return error;
    const std::ptrdiff_t size = character == LineFeed ? 4 : 2;
    if (toEnd - to < size) return partial;
    if (character == LineFeed) {
        *to++ = char(CarriageReturn);
        *to++ = 0;
    }
    *to++ = char(character & 0xFF);
    *to++ = char(character >> 8);
    return ok;
}

auto qxUTF16LECodecvt::do_out(state_type&, const intern_type* from, const intern_type* fromEnd,
                              const intern_type*& fromNext, extern_type* to, extern_type* toEnd,
                              extern_type*& toNext) const -> result {
    result converted = ok;
    for (; from < fromEnd; ++from)
        if ((converted = ConvertChar(*from, to, toEnd)) != ok) break;
    fromNext = from;
    toNext = to;
    return converted;
}

auto qxUTF16LECodecvt::do_in(state_type&, const extern_type* from, const extern_type* fromEnd,
                             const extern_type*& fromNext, intern_type* to, intern_type* toEnd,
                             intern_type*& toNext) const -> result {
    fromNext = from;
    toNext = to;
    const auto size = fromEnd - from;
    if (size > 4) return error;
    const bool isWhole = size == 4 || (size == 2 && UnitAt(from) != CarriageReturn);
    if (!isWhole || to == toEnd) return partial;
    *to = UnitAt(fromEnd - 2); // what follows a carriage return takes its place
    fromNext = fromEnd;
    toNext = to + 1;
    return ok;
}

auto qxUTF16LECodecvt::do_unshift(state_type&, extern_type* to, extern_type*, extern_type*& toNext) const
    -> result {
    toNext = to;
    return noconv;
}

int qxUTF16LECodecvt::do_length(state_type&, const extern_type* from, const extern_type* end,
                                std::size_t max) const {
    return int(std::min(max, std::size_t(end - from)));
}
