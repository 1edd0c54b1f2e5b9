#pragma once
#include "misc/src/qxBinStream.h"
#include "misc/src/qxstring.h"

#include <iosfwd>

namespace misc {

class qxFile;
class qxTempFile;

// Reads what qxBOBasicTypes writes, and narrower forms of it. A stream that ends inside a value fails with
// qxmiscException. The stream has to outlive the reader.
class qxCompilerBIBasicTypes {
public:
    qxCompilerBIBasicTypes(qxBinInputStream* stream, bool compact, bool twoByteChars, bool longSizes)
        : mCompact(compact), mLongSizes(longSizes), mTwoByteChars(twoByteChars), mStream(stream) {}
    virtual ~qxCompilerBIBasicTypes() = default;

    virtual qxBinInputStream& Read(std::int64_t&);
    virtual qxBinInputStream& Read(std::u16string&);
    virtual qxBinInputStream& Read(qxstring&);
    virtual qxBinInputStream& Read(std::uint64_t&);
    virtual qxBinInputStream& ReadSize(std::uint64_t&);
    virtual qxBinInputStream& ReadObjectId(std::uint64_t&); // the address that the object had when written
    virtual qxBinInputStream& Read(long double&);
    virtual qxBinInputStream& Read(std::uint32_t&);
    virtual qxBinInputStream& Read(char16_t&);
    virtual qxBinInputStream& Read(std::uint16_t&);
    virtual qxBinInputStream& Read(unsigned char&);
    virtual qxBinInputStream& Read(std::int32_t&);
    virtual qxBinInputStream& Read(std::int16_t&);
    virtual qxBinInputStream& Read(char&);
    virtual qxBinInputStream& Read(bool&);
    virtual qxBinInputStream& Read(float&);
    virtual qxBinInputStream& Read(double&);
    virtual std::uint64_t ReadSize();
    virtual std::uint64_t Read64();

    // The owner may change these between two reads.
    bool mCompact;      // ints have 2 bytes, doubles are floats
    bool mLongSizes;    // sizes have 8 bytes, else they are unsigned ints
    bool mTwoByteChars; // characters of a qxstring have 2 bytes, else 1

protected:
    void ReadBytes(void* buffer, std::size_t size);

    qxBinInputStream* mStream;

private:
    template<class T> qxBinInputStream& ReadRaw(T&);
};

class qxBIBasicTypes : public qxCompilerBIBasicTypes {
public:
    using qxCompilerBIBasicTypes::qxCompilerBIBasicTypes;
    using qxCompilerBIBasicTypes::Read;

    // A block that the writer made of a stream or file: into a stream, each byte as one character, or into a
    // file that is created or replaced. A temporary file gets a new one.
    qxBinInputStream& Read(std::ostream&);
    qxBinInputStream& Read(std::wostream&);
    qxBinInputStream& Read(const qxFile&);
    qxBinInputStream& Read(qxTempFile&);

private:
    void CopyBlock(qxBinOutputStream&);
};

// Drops the digits behind the n-th decimal place after rounding half away from zero.
double RoundToDecimals(double value, int n);

} // namespace misc
