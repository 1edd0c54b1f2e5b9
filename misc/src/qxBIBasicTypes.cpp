#include "misc/src/qxBIBasicTypes.h"

#include "misc/src/qxmiscException.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace misc {
namespace {

// A damaged count may announce more than the memory holds, so text grows as its characters arrive.
constexpr std::uint64_t TextBlock = 64 * 1024;
// Up to this length a text that breaks off keeps the announced one, filled up with zeros.
constexpr std::uint64_t LongestFilledText = 1 << 20;

} // namespace

void qxCompilerBIBasicTypes::ReadBytes(void* buffer, std::size_t size) {
    std::size_t delivered = size;
    mStream->Read(buffer, delivered);
    if (delivered != size) throw qxmiscException(qxmiscException::EndOfLogStream);
}

template<class T> qxBinInputStream& qxCompilerBIBasicTypes::ReadRaw(T& value) {
    ReadBytes(&value, sizeof value);
    return *mStream;
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(std::int64_t& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::Read(std::uint64_t& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::ReadObjectId(std::uint64_t& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::Read(char16_t& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::Read(std::uint16_t& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::Read(unsigned char& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::Read(std::int16_t& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::Read(char& value) {
    return ReadRaw(value);
}
qxBinInputStream& qxCompilerBIBasicTypes::Read(float& value) {
    return ReadRaw(value);
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(bool& value) {
    std::uint8_t byte;
    ReadRaw(byte);
    value = byte != 0;
    return *mStream;
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(std::int32_t& value) {
    if (!mCompact) return ReadRaw(value);
    std::int16_t low;
    Read(low);
    value = low;
    return *mStream;
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(std::uint32_t& value) {
    if (!mCompact) return ReadRaw(value);
    std::uint16_t low;
    Read(low);
    value = low;
    return *mStream;
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(double& value) {
    if (!mCompact) return ReadRaw(value);
    float single;
    Read(single);
    value = RoundToDecimals(single, 6);
    return *mStream;
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(long double& value) {
    double number;
    Read(number);
    value = number;
    return *mStream;
}

qxBinInputStream& qxCompilerBIBasicTypes::ReadSize(std::uint64_t& value) {
    if (mLongSizes) return Read(value);
    std::uint32_t size;
    Read(size);
    value = size;
    return *mStream;
}

std::uint64_t qxCompilerBIBasicTypes::ReadSize() {
    std::uint64_t size;
    ReadSize(size);
    return size;
}

std::uint64_t qxCompilerBIBasicTypes::Read64() {
    std::uint64_t value;
    Read(value);
    return value;
}

// Reads in blocks. Where the stream ends, the characters that came whole stay.
template<class Unit>
static void ReadUnits(qxBinInputStream& stream, std::u16string& text, std::uint64_t count) {
    text.clear();
    std::vector<Unit> block(std::min(count, TextBlock));
    const auto fill = [&] {
        if (count <= LongestFilledText) text.resize(count);
    };
    try {
        while (text.size() < count) {
            const std::size_t wanted = std::min(count - text.size(), TextBlock) * sizeof(Unit);
            std::size_t delivered = wanted;
            stream.Read(block.data(), delivered);
            text.append(block.begin(), block.begin() + std::ptrdiff_t(delivered / sizeof(Unit)));
            if (delivered == wanted) continue;
            // A stream that has nothing left reports that itself, unless a character is cut in two.
            std::size_t more = delivered % sizeof(Unit) == 0 ? 1 : 0;
            if (more > 0) stream.Read(block.data(), more);
            throw qxmiscException(qxmiscException::EndOfLogStream);
        }
    } catch (...) {
        fill();
        throw;
    }
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(std::u16string& text) {
    ReadUnits<char16_t>(*mStream, text, ReadSize());
    return *mStream;
}

qxBinInputStream& qxCompilerBIBasicTypes::Read(qxstring& text) {
    const auto count = ReadSize();
    std::u16string units;
    const auto read = mTwoByteChars ? ReadUnits<char16_t> : ReadUnits<unsigned char>;
    try {
        read(*mStream, units, count);
    } catch (...) {
        text = std::move(units);
        throw;
    }
    text = std::move(units);
    return *mStream;
}

double RoundToDecimals(double value, int n) {
    const double shifted = value * std::pow(10.0, n + 1) + (value < 0 ? -5 : 5);
    return std::trunc(shifted / 10) / std::pow(10.0, n);
}

} // namespace misc
