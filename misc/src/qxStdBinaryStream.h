#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxBinStream.h"
#include "misc/src/qxstring.h"

#include <iosfwd>

namespace misc {

class qxFileName;

// Writes blocks of bytes to a standard stream, which stays the caller's, or to a file. A file that can't be
// created makes the first write fail.
class qxStdBinaryStream : public qxBinOutputStream {
public:
    explicit qxStdBinaryStream(std::ostream&);
    explicit qxStdBinaryStream(const qxFileName&);
    explicit qxStdBinaryStream(const qxstring& fileName);

    void Write(const void* buffer, std::size_t& size) override;
    void Flush() override;

private:
    qxAutoPointer<std::ostream> mStream;
};

} // namespace misc
