#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// Operations on paths, files and folders. Folder paths end in a backslash. Operations that return a bool
// report success and never throw for a file's sake; work done before a failure stays done.
class qxFileSystem {
public:
    qxFileSystem() = delete;

    static void NormalizePath(qxstring& path, bool toLower);
    static void NormalizeFolder(qxstring& path, bool toLower);
    static qxstring CombinePath(const qxstring& base, const qxstring& path);
    static qxstring GetFolderOfPath(const qxstring& path);
    static bool IsAbsolutePath(const qxstring& path);
    static bool IsRelativeToCurrentFolder(const qxstring& path);
    static qxstring Canonical(const qxstring& path, bool toLower); // throws when the path doesn't exist

    static bool FileExists(const qxstring& path); // false for a folder
    static bool FolderExists(const qxstring& path);
    static bool IsFolder(const qxstring& path);
    // -1 when there is no such file. The short form keeps the low 32 bits.
    static std::int64_t GetFileLength(const qxstring& path);
    static std::int32_t GetFileSize(const qxstring& path);
    static std::int32_t GetFileSize(const char16_t* path);
    static std::int32_t GetFileSize(const char* path);
    // Seconds since 1970 UTC. The last two throw for a missing file.
    static std::int64_t GetCreationTime(const qxstring& path);
    static std::int64_t GetAccessTime(const qxstring& path);
    static std::int64_t GetModificationTime(const qxstring& path);
    static bool IsFileLocked(const qxstring& path); // creates a missing file
    static bool IsFileUnlocked(const qxstring& path);
    static bool IsReadable(const qxstring& path);
    static bool IsWritable(const qxstring& path);

    static qxstring GetTempFolder(bool toLower);
    static qxstring GetCurrentFolder(bool toLower);
    static qxstring GetExecutablePath();

    static bool FileCopy(const qxstring& source, const qxstring& destination, bool failIfExists);
    static bool FileDelete(const qxstring& path);
    static bool FileMove(const qxstring& source, const qxstring& destination, bool failIfExists);
    static bool FileRename(const qxstring& source,
                           const qxstring& destination); // fails when the target exists

    static bool CreateFolder(const qxstring& path, bool toLower); // and what is missing above it
    static bool DeleteFolder(const qxstring& path);               // with all that it holds
    // Replaces the destination. With skipSvn it adds to it, and leaves out what ".svn" folders hold.
    static bool CopyFolder(const qxstring& source, const qxstring& destination, bool failIfExists,
                           bool skipSvn);

    // Unique over threads and processes. The folder comes in lower case.
    static qxstring GetUniqueFileName(const qxstring& folder, const qxstring& extension,
                                      const qxstring& prefix);
    static qxstring GetUniqueTempFileName(const qxstring& extension = {});
    // These leave an empty file of that name.
    static qxstring CreateUniqueFile(const qxstring& folder, const qxstring& extension,
                                     const qxstring& prefix);
    static qxstring CreateTempFile(const qxstring& extension = {});
};

} // namespace misc
using misc::qxFileSystem;
