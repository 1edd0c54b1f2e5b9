#pragma once
#include "misc/src/qxBinStream.h"
#include "misc/src/qxstring.h"

#include <iosfwd>
#include <type_traits>

namespace misc {

class qxFile;
class qxTempFile;

// Writes values one after the other, little-endian, without tags or padding. The stream has to outlive the
// writer. The compact form keeps the low 16 bits of an int and stores doubles as floats.
class qxBOBasicTypes {
public:
    qxBOBasicTypes(qxBinOutputStream* stream, bool compact) : mCompact(compact), mStream(stream) {}

    qxBinOutputStream& Write(bool);
    qxBinOutputStream& Write(char);
    qxBinOutputStream& Write(unsigned char);
    qxBinOutputStream& Write(std::int16_t);
    qxBinOutputStream& Write(std::uint16_t);
    qxBinOutputStream& Write(char16_t);
    qxBinOutputStream& Write(std::int32_t);
    qxBinOutputStream& Write(std::uint32_t);
    qxBinOutputStream& Write(std::int64_t);
    qxBinOutputStream& Write(std::uint64_t);
    qxBinOutputStream& Write(float);
    qxBinOutputStream& Write(double);
    qxBinOutputStream& Write(long double); // as a double
    qxBinOutputStream& Write(const std::u16string&);
    qxBinOutputStream& Write(const qxstring&);
    // Any other number, enum or pointer would silently take another width.
    template<class T>
    requires std::is_scalar_v<T> qxBinOutputStream& Write(T) = delete;

    qxBinOutputStream& WriteSize(std::uint64_t);
    // The address tells shared objects apart; null for none.
    qxBinOutputStream& WriteObjectId(const void* object);

    // A whole stream or file: its length in bytes, then the bytes. A wide character takes two.
    qxBinOutputStream& Write(std::istream&);
    qxBinOutputStream& Write(std::wistream&);
    qxBinOutputStream& Write(const qxFile&);
    qxBinOutputStream& Write(const qxTempFile&);
    // The first bytes of a stream, without the length.
    qxBinOutputStream& Write(std::istream&, std::uint64_t count);

private:
    template<class T> qxBinOutputStream& WriteRaw(const T&);

    bool mCompact;
    qxBinOutputStream* mStream;
};

} // namespace misc
