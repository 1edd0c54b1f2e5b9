#include "misc/src/OpenFile.h"

#include "platform/Files.h"

namespace misc {

std::FILE* OpenFile(const qxstring& path, const char* mode) {
    return platform::OpenFile(path, mode);
}

} // namespace misc
