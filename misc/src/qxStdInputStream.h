#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxBinStream.h"
#include "misc/src/qxstring.h"

#include <iosfwd>

namespace misc {

// Reads a standard stream, which stays the caller's, or a file.
class qxStdInputStream : public qxBinInputStream {
public:
    explicit qxStdInputStream(std::istream&);
    explicit qxStdInputStream(const qxstring& fileName);

    void* GetStreamBuffer() override;
    std::uint64_t GetSize() override; // leaves the position at the end
    using qxBinInputStream::Read;
    void Read(void* buffer, std::size_t& size) override; // fails only when nothing is left
    void Seek(const std::int64_t& position);

private:
    qxAutoPointer<std::istream> mStream;
};

} // namespace misc
