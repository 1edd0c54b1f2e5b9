#pragma once
#include "misc/src/w_basic_filebuf.h"

#include <istream>

class basic_ifstream_ex : public std::wistream {
public:
    basic_ifstream_ex() : std::wistream(nullptr) { rdbuf(&mBuffer); }
    void open(const qxstring& path, std::ios_base::openmode mode); // sets the fail state on failure
    void close();
    bool is_open() const { return mBuffer.is_open(); }

private:
    w_basic_filebuf mBuffer;
};

namespace misc {

// Reads a text file of one byte per character or of UTF-16, as its first bytes say. In binary mode each byte
// is a character.
class qxIFStream : public basic_ifstream_ex {
public:
    qxIFStream() = default;
    qxIFStream(const qxstring& path, std::ios_base::openmode mode) { open(path, mode); }
    // Throws when a text file can't be opened or is UTF-8; a binary file that can't be opened sets the fail
    // state.
    void open(const qxstring& path, std::ios_base::openmode mode);
};

} // namespace misc
using misc::qxIFStream;
