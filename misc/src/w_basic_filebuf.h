#pragma once
#include "misc/src/qxCodecvt.h"
#include "misc/src/qxstring.h"

#include <cstdio>
#include <memory>
#include <streambuf>

// A file of wide characters, which a facet turns into bytes one at a time. Without the binary mode a line
// feed is CR LF in the file and control-Z ends the input.
class w_basic_filebuf : public std::wstreambuf {
public:
    class _ACvt : public qxByteConversion<std::codecvt<wchar_t, char, std::mbstate_t>> {
    public:
        explicit _ACvt(std::size_t references = 0) : qxByteConversion(references) {}
        ~_ACvt() override = default;
    };

    w_basic_filebuf();
    ~w_basic_filebuf() override;
    // Null on failure, as for the standard buffers.
    w_basic_filebuf* open(const qxstring& path, std::ios_base::openmode mode);
    w_basic_filebuf* close();
    bool is_open() const { return mFile != nullptr; }

protected:
    // Takes the encoding of a locale that has one of ours; other locales change nothing.
    void imbue(const std::locale&) override;
    int_type overflow(int_type character) override;
    int_type underflow() override;
    pos_type seekoff(off_type, std::ios_base::seekdir, std::ios_base::openmode) override;
    pos_type seekpos(pos_type, std::ios_base::openmode) override;
    int sync() override;

private:
    enum class Direction { None, Reading, Writing };
    bool TurnTo(Direction);
    bool PutByte(char byte);
    int GetByte();
    bool ReadCharacter(wchar_t& character);
    off_type Tell();

    std::unique_ptr<_ACvt> mDefaultConversion;
    std::locale mLocale; // keeps the facet
    const std::codecvt<wchar_t, char, std::mbstate_t>* mConversion;
    std::FILE* mFile = nullptr;
    bool mIsText = false;
    Direction mDirection = Direction::None;
    wchar_t mCharacter = 0;      // the get area
    off_type mCharacterSize = 0; // its bytes in the file
};
