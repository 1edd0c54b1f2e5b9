#include "misc/src/FileStream.h"

#include "platform/Files.h"
#include "platform/Paths.h"

namespace misc {

template<class Stream>
qxAutoPointer<Stream> CreateFileStream(const qxstring& path, std::ios_base::openmode mode) {
    auto stream = MakeAuto<Stream>();
    const auto status = platform::GetFileStatus(path);
    if (status && status->isFolder) // which the system would open for reading
        stream->setstate(std::ios_base::failbit);
    else
        stream->open(platform::ToNative(path), mode); // adds in or out by itself
    return stream;
}

template qxAutoPointer<std::ifstream> CreateFileStream(const qxstring&, std::ios_base::openmode);
template qxAutoPointer<std::ofstream> CreateFileStream(const qxstring&, std::ios_base::openmode);
template qxAutoPointer<std::fstream> CreateFileStream(const qxstring&, std::ios_base::openmode);

} // namespace misc
