#include "misc/src/qxFileSystem.h"

#include "misc/src/FileStream.h"
#include "misc/src/LowerCase.h"
#include "misc/src/NumberText.h"
#include "misc/src/qxException.h"
#include "misc/src/qxFileName.h"
#include "misc/src/qxIFStream.h"
#include "misc/src/qxOFStream.h"
#include "platform/Errors.h"
#include "platform/Files.h"
#include "platform/Paths.h"
#include "platform/Process.h"

#include <algorithm>
#include <boost/date_time/posix_time/posix_time.hpp>
#include <mutex>
#include <omp.h>

namespace misc {
namespace {

constexpr auto None = std::u16string::npos;

// Serialises what depends on the folder that the process is in.
std::mutex CurrentFolderMutex;

// As it is when the lower-case name is that of another folder.
qxstring LowerCaseFolder(const qxstring& folder) {
    auto text = folder, lower = folder;
    qxFileSystem::NormalizeFolder(text, false);
    qxFileSystem::NormalizeFolder(lower, true);
    return platform::ToNative(text) == platform::ToNative(lower) || !qxFileSystem::IsFolder(text) ? lower
                                                                                                  : text;
}

// Both have to exist.
bool IsInside(const qxstring& folder, const qxstring& outer) {
    return qxFileSystem::Canonical(folder, false)
        .Text()
        .starts_with(qxFileSystem::Canonical(outer, false).Text());
}

// Milliseconds since the beginning of 1400, local time.
std::int64_t GetLocalMilliseconds() {
    using namespace boost::posix_time;
    const ptime beginning(boost::gregorian::date(1400, 1, 1));
    return (microsec_clock::local_time() - beginning).total_microseconds() / 1000;
}

} // namespace

void qxFileSystem::NormalizePath(qxstring& path, bool toLower) {
    auto text = toLower ? ToLower(path).Text() : path.Text();
    std::ranges::replace(text, u'/', u'\\');
    path = std::move(text);
}

void qxFileSystem::NormalizeFolder(qxstring& path, bool toLower) {
    NormalizePath(path, toLower);
    if (!path.IsEmpty() && !path.Text().ends_with(u'\\')) path += "\\";
}

qxstring qxFileSystem::CombinePath(const qxstring& base, const qxstring& path) {
    if (base.IsEmpty() || IsAbsolutePath(path)) return path;
    if (path.IsEmpty()) return base;
    auto folder = base;
    NormalizeFolder(folder, false);
    return folder + path;
}

qxstring qxFileSystem::GetFolderOfPath(const qxstring& path) {
    const auto separator = path.Text().rfind(u'\\');
    return separator == None ? path : qxstring(path.Text().substr(0, separator));
}

bool qxFileSystem::IsAbsolutePath(const qxstring& path) {
    return path.Text().starts_with(u'\\') || path.Text().find(u':') != None;
}

bool qxFileSystem::IsRelativeToCurrentFolder(const qxstring& path) {
    return path == qxstring(".") || path.Text().starts_with(u".\\");
}

qxstring qxFileSystem::Canonical(const qxstring& path, bool toLower) {
    const std::lock_guard lock(CurrentFolderMutex);
    if (!platform::GetFileStatus(path))
        throw qxException(0, "misc::qxFileSystem::Canonical: Path does not exist");
    auto canonical = platform::GetCanonicalPath(path);
    if (IsFolder(canonical))
        NormalizeFolder(canonical, toLower);
    else
        NormalizePath(canonical, toLower);
    return canonical;
}

bool qxFileSystem::FileExists(const qxstring& path) {
    const auto status = platform::GetFileStatus(path);
    return status && !status->isFolder;
}

bool qxFileSystem::FolderExists(const qxstring& path) {
    const std::lock_guard lock(CurrentFolderMutex);
    return IsFolder(path);
}

bool qxFileSystem::IsFolder(const qxstring& path) {
    const auto status = platform::GetFileStatus(path);
    return status && status->isFolder;
}

std::int64_t qxFileSystem::GetFileLength(const qxstring& path) {
    const auto status = platform::GetFileStatus(path);
    return status ? std::int64_t(status->size) : -1;
}

std::int32_t qxFileSystem::GetFileSize(const qxstring& path) {
    return FileExists(path) ? std::int32_t(GetFileLength(path)) : -1;
}
std::int32_t qxFileSystem::GetFileSize(const char16_t* path) {
    return GetFileSize(qxstring(path));
}
std::int32_t qxFileSystem::GetFileSize(const char* path) {
    return GetFileSize(qxstring(path));
}

std::int64_t qxFileSystem::GetCreationTime(const qxstring& path) {
    const auto status = platform::GetFileStatus(path);
    return status ? status->created : -1;
}

std::int64_t qxFileSystem::GetAccessTime(const qxstring& path) {
    if (const auto status = platform::GetFileStatus(path)) return status->accessed;
    const bool isInvalid = platform::GetLastError() == platform::ErrorInvalidParameter;
    throw qxException(0, (isInvalid ? "Invalid parameter: " : "File does not exist: ") + path);
}

std::int64_t qxFileSystem::GetModificationTime(const qxstring& path) {
    if (const auto status = platform::GetFileStatus(path)) return status->modified;
    auto message = platform::SystemMessage(platform::GetLastError());
    TrimRight(message, "\r\n");
    throw qxException(0, message);
}

bool qxFileSystem::IsFileLocked(const qxstring& path) {
    return !platform::TryExclusiveAccess(path, true) &&
           platform::GetLastError() == platform::ErrorSharingViolation;
}

bool qxFileSystem::IsFileUnlocked(const qxstring& path) {
    return platform::TryExclusiveAccess(path, false) ||
           platform::GetLastError() != platform::ErrorSharingViolation;
}

bool qxFileSystem::IsReadable(const qxstring& path) {
    try {
        return qxIFStream(path, std::ios_base::in).is_open();
    } catch (...) {
        return false;
    }
}

bool qxFileSystem::IsWritable(const qxstring& path) {
    if (!FileExists(path)) return false;
    try {
        return qxOFStream(path, std::ios_base::out | std::ios_base::app, TextEncoding::Ascii).is_open();
    } catch (...) {
        return false;
    }
}

qxstring qxFileSystem::GetTempFolder(bool toLower) {
    auto folder = platform::GetTempFolder();
    if (folder.IsEmpty()) throw qxException(0, "Cannot get temp folder");
    NormalizeFolder(folder, toLower);
    return folder;
}

qxstring qxFileSystem::GetCurrentFolder(bool toLower) {
    const std::lock_guard lock(CurrentFolderMutex);
    auto folder = platform::GetCurrentFolder();
    NormalizeFolder(folder, toLower);
    return folder;
}

qxstring qxFileSystem::GetExecutablePath() {
    return platform::GetExecutablePath();
}

bool qxFileSystem::FileCopy(const qxstring& source, const qxstring& destination, bool failIfExists) {
    return platform::CopyFile(source, destination, failIfExists);
}

bool qxFileSystem::FileDelete(const qxstring& path) {
    return platform::DeleteFile(path);
}

bool qxFileSystem::FileMove(const qxstring& source, const qxstring& destination, bool failIfExists) {
    return FileCopy(source, destination, failIfExists) && FileDelete(source);
}

bool qxFileSystem::FileRename(const qxstring& source, const qxstring& destination) {
    return platform::RenameFile(source, destination);
}

bool qxFileSystem::CreateFolder(const qxstring& path, bool toLower) {
    if (FileExists(path)) return false;
    auto folder = path;
    NormalizeFolder(folder, toLower);
    if (FolderExists(folder)) return true;
    const auto& text = folder.Text();
    for (auto end = text.find(u'\\'); end != None; end = text.find(u'\\', end + 1)) {
        const qxstring current = text.substr(0, end + 1);
        if (end == 0 || text[end - 1] == u':' || FolderExists(current)) continue;
        if (!platform::CreateFolder(current) && platform::GetLastError() != platform::ErrorAlreadyExists)
            return false;
    }
    return true;
}

bool qxFileSystem::DeleteFolder(const qxstring& path) {
    return FolderExists(path) && platform::DeleteTree(path);
}

bool qxFileSystem::CopyFolder(const qxstring& source, const qxstring& destination, bool failIfExists,
                              bool skipSvn) {
    if (!FolderExists(source) || FileExists(destination)) return false;
    if (FolderExists(destination) && (failIfExists || (!skipSvn && IsInside(source, destination))))
        return false;
    return platform::CopyTree(source, destination, !skipSvn, [&](const std::string& folder) {
        return skipSvn && ToLower(folder).Text().find(u".svn") != None;
    });
}

qxstring qxFileSystem::GetUniqueFileName(const qxstring& folder, const qxstring& extension,
                                         const qxstring& prefix) {
    const auto suffix =
        extension.IsEmpty() || extension.Text().starts_with(u'.') ? extension : "." + extension;
    const auto base = LowerCaseFolder(folder) + prefix + ToString(GetLocalMilliseconds()) + "_" +
                      ToString(platform::GetProcessId()) + "_" + ToString(platform::GetThreadId()) + "_" +
                      ToString(omp_get_thread_num());
    auto name = base + suffix;
    for (std::uint32_t counter = 0; FileExists(name) || FolderExists(name); ++counter)
        name = base + ToString(counter) + suffix;
    return name;
}

qxstring qxFileSystem::GetUniqueTempFileName(const qxstring& extension) {
    return GetUniqueFileName(GetTempFolder(false), extension, {});
}

qxstring qxFileSystem::CreateUniqueFile(const qxstring& folder, const qxstring& extension,
                                        const qxstring& prefix) {
    // Somebody may take the name between the test and the creation.
    for (;;) {
        const auto name = GetUniqueFileName(folder, extension, prefix);
        if (platform::CreateNewFile(name) || platform::GetLastError() != platform::ErrorAlreadyExists)
            return name;
    }
}

qxstring qxFileSystem::CreateTempFile(const qxstring& extension) {
    return CreateUniqueFile(GetTempFolder(false), extension, {});
}

} // namespace misc
