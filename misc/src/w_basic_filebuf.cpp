#include "misc/src/w_basic_filebuf.h"

#include "platform/Files.h"

#include <algorithm>
#include <iterator>

namespace {

using Ios = std::ios_base;

// Null for a combination that isn't allowed.
const char* ModeText(Ios::openmode mode) {
    static const struct {
        Ios::openmode mode;
        const char *text, *binary;
    } modes[] = {{Ios::in, "r", "rb"},
                 {Ios::out, "w", "wb"},
                 {Ios::out | Ios::trunc, "w", "wb"},
                 {Ios::out | Ios::app, "a", "ab"},
                 {Ios::in | Ios::out, "r+", "r+b"},
                 {Ios::in | Ios::out | Ios::trunc, "w+", "w+b"},
                 {Ios::in | Ios::out | Ios::app, "a+", "a+b"}};
    const auto wanted = mode & ~(Ios::ate | Ios::binary);
    const auto found = std::ranges::find_if(modes, [&](const auto& entry) { return entry.mode == wanted; });
    if (found == std::end(modes)) return nullptr;
    return mode & Ios::binary ? found->binary : found->text;
}

} // namespace

w_basic_filebuf::w_basic_filebuf()
    // One reference of its own keeps locales from deleting it.
    : mDefaultConversion(std::make_unique<_ACvt>(1)), mConversion(mDefaultConversion.get()) {}

w_basic_filebuf::~w_basic_filebuf() {
    close();
}

w_basic_filebuf* w_basic_filebuf::open(const qxstring& path, Ios::openmode mode) {
    const char* text = ModeText(mode);
    if (mFile || !text) return nullptr;
    mFile = platform::OpenFile(path, text, platform::Sharing::ReadersOnly);
    if (!mFile) return nullptr;
    mIsText = !(mode & Ios::binary);
    mDirection = Direction::None;
    setg(nullptr, nullptr, nullptr);
    if (mode & Ios::ate && std::fseek(mFile, 0, SEEK_END) != 0) {
        close();
        return nullptr;
    }
    return this;
}

w_basic_filebuf* w_basic_filebuf::close() {
    if (!mFile) return nullptr;
    setg(nullptr, nullptr, nullptr);
    const bool closed = std::fclose(mFile) == 0;
    mFile = nullptr;
    return closed ? this : nullptr;
}

void w_basic_filebuf::imbue(const std::locale& locale) {
    const auto* facet =
        dynamic_cast<const qxCodecvt*>(&std::use_facet<std::codecvt<wchar_t, char, std::mbstate_t>>(locale));
    if (!facet) return;
    mLocale = locale;
    mConversion = facet;
}

// The runtime wants a seek between reading and writing.
bool w_basic_filebuf::TurnTo(Direction direction) {
    if (!mFile) return false;
    if (mDirection == direction) return true;
    if (mDirection != Direction::None) {
        const auto position = Tell();
        setg(nullptr, nullptr, nullptr);
        if (position < 0 || std::fseek(mFile, position, SEEK_SET) != 0) return false;
    }
    mDirection = direction;
    return true;
}

bool w_basic_filebuf::PutByte(char byte) {
    if (mIsText && byte == '\n' && std::putc('\r', mFile) == EOF) return false;
    return std::putc(static_cast<unsigned char>(byte), mFile) != EOF;
}

int w_basic_filebuf::GetByte() {
    const int byte = std::getc(mFile);
    if (mIsText && byte == 0x1A) { // stays the end until somebody seeks
        std::ungetc(byte, mFile);
        return EOF;
    }
    ++mCharacterSize;
    if (!mIsText || byte != '\r') return byte;
    const int next = std::getc(mFile);
    if (next == '\n') {
        ++mCharacterSize;
        return next;
    }
    if (next != EOF) std::ungetc(next, mFile);
    return byte;
}

auto w_basic_filebuf::overflow(int_type character) -> int_type {
    if (traits_type::eq_int_type(character, traits_type::eof())) return traits_type::not_eof(character);
    if (!TurnTo(Direction::Writing)) return traits_type::eof();
    const wchar_t source = traits_type::to_char_type(character);
    const wchar_t* sourceNext;
    char bytes[8];
    char* bytesNext;
    std::mbstate_t state{};
    if (mConversion->out(state, &source, &source + 1, sourceNext, bytes, std::end(bytes), bytesNext) !=
        std::codecvt_base::ok)
        return traits_type::eof();
    return std::all_of(bytes, bytesNext, [&](char byte) { return PutByte(byte); }) ? character
                                                                                   : traits_type::eof();
}

bool w_basic_filebuf::ReadCharacter(wchar_t& character) {
    char bytes[8];
    mCharacterSize = 0;
    for (char* end = bytes; end < std::end(bytes);) {
        const int byte = GetByte();
        if (byte == EOF) return false;
        *end++ = char(byte);
        const char* next;
        wchar_t* characterNext;
        std::mbstate_t state{};
        switch (mConversion->in(state, bytes, end, next, &character, &character + 1, characterNext)) {
        case std::codecvt_base::ok:
            return true;
        case std::codecvt_base::partial:
            break;
        default:
            return false;
        }
    }
    return false;
}

auto w_basic_filebuf::underflow() -> int_type {
    if (gptr() < egptr()) return traits_type::to_int_type(*gptr());
    if (!TurnTo(Direction::Reading)) return traits_type::eof();
    wchar_t character;
    if (!ReadCharacter(character)) return traits_type::eof();
    mCharacter = character;
    setg(&mCharacter, &mCharacter, &mCharacter + 1);
    return traits_type::to_int_type(mCharacter);
}

auto w_basic_filebuf::Tell() -> off_type {
    const off_type position = std::ftell(mFile);
    return gptr() < egptr() ? position - mCharacterSize : position; // a character that was only looked at
}

auto w_basic_filebuf::seekoff(off_type offset, Ios::seekdir from, Ios::openmode) -> pos_type {
    if (!mFile) return off_type(-1);
    if (from == Ios::cur) {
        const auto position = Tell();
        if (offset == 0 || position < 0) return position;
        offset += position;
    }
    setg(nullptr, nullptr, nullptr);
    if (std::fseek(mFile, offset, from == Ios::end ? SEEK_END : SEEK_SET) != 0) return off_type(-1);
    mDirection = Direction::None;
    return off_type(std::ftell(mFile));
}

auto w_basic_filebuf::seekpos(pos_type position, Ios::openmode mode) -> pos_type {
    return seekoff(position, Ios::beg, mode);
}

int w_basic_filebuf::sync() {
    return mDirection == Direction::Writing && std::fflush(mFile) != 0 ? -1 : 0;
}
