#include "misc/src/qxBOBasicTypes.h"

#include <bit>

namespace misc {

static_assert(std::endian::native == std::endian::little, "values are written as they lie in memory");

template<class T> qxBinOutputStream& qxBOBasicTypes::WriteRaw(const T& value) {
    std::size_t size = sizeof value;
    mStream->Write(&value, size);
    return *mStream;
}

qxBinOutputStream& qxBOBasicTypes::Write(bool value) {
    return WriteRaw(std::uint8_t(value));
}
qxBinOutputStream& qxBOBasicTypes::Write(char value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(unsigned char value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(std::int16_t value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(std::uint16_t value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(char16_t value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(std::int32_t value) {
    return mCompact ? WriteRaw(std::int16_t(value)) : WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(std::uint32_t value) {
    return mCompact ? WriteRaw(std::uint16_t(value)) : WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(std::int64_t value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(std::uint64_t value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(float value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(double value) {
    return mCompact ? WriteRaw(float(value)) : WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::Write(long double value) {
    return Write(double(value));
}
qxBinOutputStream& qxBOBasicTypes::WriteSize(std::uint64_t value) {
    return WriteRaw(value);
}
qxBinOutputStream& qxBOBasicTypes::WriteObjectId(const void* object) {
    return WriteRaw(std::uint64_t(reinterpret_cast<std::uintptr_t>(object)));
}

qxBinOutputStream& qxBOBasicTypes::Write(const std::u16string& text) {
    WriteSize(text.size());
    std::size_t size = text.size() * sizeof(char16_t);
    if (size > 0) mStream->Write(text.data(), size);
    return *mStream;
}
qxBinOutputStream& qxBOBasicTypes::Write(const qxstring& text) {
    return Write(text.Text());
}

} // namespace misc
