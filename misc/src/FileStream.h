#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxstring.h"

#include <fstream>

namespace misc {

// A standard file stream on one of the library's paths; others may read and write the file meanwhile. What
// can't be opened gives a stream in the fail state.
template<class Stream>
qxAutoPointer<Stream> CreateFileStream(const qxstring& path, std::ios_base::openmode mode);

extern template qxAutoPointer<std::ifstream> CreateFileStream(const qxstring&, std::ios_base::openmode);
extern template qxAutoPointer<std::ofstream> CreateFileStream(const qxstring&, std::ios_base::openmode);
extern template qxAutoPointer<std::fstream> CreateFileStream(const qxstring&, std::ios_base::openmode);

} // namespace misc
