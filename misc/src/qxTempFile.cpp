/*
 * Creates a file or takes over a name and holds it in a core whose destructor deletes the file.
 * The other constructors all end in the one that takes a file name.
 */
#include "misc/src/qxTempFile.h"

#include "misc/src/qxFileSystem.h"

namespace misc {

qxTempFile::qxTempFileCore::~qxTempFileCore() {
    // The qxFile base is destroyed after this body, so the name can still be read.
    qxFileSystem::FileDelete(GetName());
}

qxTempFile::qxTempFile() : qxTempFile(qxFileSystem::CreateTempFile()) {}
qxTempFile::qxTempFile(const qxstring& folder, const qxstring& extension)
    : qxTempFile(folder, {}, extension) {}
qxTempFile::qxTempFile(const qxstring& folder, const qxstring& prefix, const qxstring& extension)
    : qxTempFile(qxFileSystem::CreateUniqueFile(folder, extension, prefix)) {}
qxTempFile::qxTempFile(const qxstring& fileName) : mCore(MakeAuto<qxTempFileCore>(fileName)) {}

qxTempFile qxTempFile::WithExtension(const qxstring& extension) {
    return qxTempFile(qxFileSystem::CreateTempFile(extension));
}

} // namespace misc
