#pragma once
#include "misc/src/TextEncoding.h"
#include "misc/src/w_basic_filebuf.h"

#include <ostream>

class basic_ofstream_ex : public std::wostream {
public:
    basic_ofstream_ex() : std::wostream(nullptr) { rdbuf(&mBuffer); }
    void open(const qxstring& path, std::ios_base::openmode mode); // sets the fail state on failure
    void close();
    bool is_open() const { return mBuffer.is_open(); }

private:
    w_basic_filebuf mBuffer;
};

namespace misc {

// Writes a text file. In binary mode the encoding doesn't matter: each character up to 255 is one byte.
class qxOFStream : public basic_ofstream_ex {
public:
    qxOFStream() = default;
    qxOFStream(const qxstring& path, std::ios_base::openmode mode, TextEncoding encoding) {
        open(path, mode, encoding);
    }
    // A new or empty file begins with the encoding's byte-order mark. A failure sets the fail state.
    void open(const qxstring& path, std::ios_base::openmode mode, TextEncoding encoding);
};

// One wide character for each UTF-16 unit.
std::wostream& operator<<(std::wostream&, const qxstring&);

} // namespace misc
using misc::qxOFStream;
