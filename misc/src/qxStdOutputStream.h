#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxBinStream.h"
#include "misc/src/qxstring.h"

#include <iosfwd>

namespace misc {

// Writes each byte as one wide character to a standard stream, which stays the caller's, or to a file, which
// receives the bytes themselves. A file that can't be created makes the first write fail.
class qxStdOutputStream : public qxBinOutputStream {
public:
    explicit qxStdOutputStream(std::wostream&);
    explicit qxStdOutputStream(const qxstring& fileName);

    void* GetStreamBuffer() override;
    std::uint64_t GetSize() override; // leaves the position at the end
    void Write(const void* buffer, std::size_t& size) override;
    void Flush() override;

private:
    qxAutoPointer<std::wostream> mStream;
};

} // namespace misc
