/*
 * Does file and folder work by turning the library's paths into system names with ToNative and
 * making system or std::filesystem calls on them. Succeeded links the two worlds: it copies the
 * reason of a failure from errno to the thread's last error, so it has to run before another call
 * changes errno. Streams are opened in stages, with open, lock, truncation and fdopen in that
 * order, while Descriptor owns the number until the stream takes it over. Trees are copied in two
 * passes, first listing the source and then writing the target. Folder listings are filtered and
 * sorted by lower-cased names.
 */
#include "platform/Files.h"

#include "misc/src/LowerCase.h"
#include "platform/Errors.h"
#include "platform/Paths.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {
namespace {

namespace fs = std::filesystem;
using misc::qxstring;

// Owns a file descriptor and closes it at the end of the scope. A negative number, as from a
// failed open, is held but not closed.
class Descriptor {
public:
    explicit Descriptor(int number) : mNumber(number) {}
    Descriptor(const Descriptor&) = delete;
    ~Descriptor() {
        // close may change errno, so the reason of an earlier failure is put back afterwards.
        const int error = errno;
        if (mNumber >= 0) close(mNumber);
        errno = error;
    }
    operator int() const { return mNumber; }
    // For when something else, such as a stream, has become the owner; closing here as well would
    // close the number twice.
    void Release() { mNumber = -1; }

private:
    int mNumber;
};

bool Succeeded(bool success) {
    if (!success) SetLastErrorFromErrno();
    return success;
}

// Brings the errors of std::filesystem onto the errno path. On success errno becomes 0.
bool Succeeded(const std::error_code& error) {
    errno = error.value();
    return Succeeded(!error);
}

// "r" gives O_RDONLY, "r+" O_RDWR, "w" O_WRONLY with O_CREAT, and "a+" O_RDWR with O_CREAT and
// O_APPEND. O_TRUNC is left out on purpose for "w", because Prepare empties the file once it has
// the lock.
int OpenFlags(const char* mode) {
    const int access = std::strchr(mode, '+') ? O_RDWR : *mode == 'r' ? O_RDONLY : O_WRONLY;
    return access | O_CLOEXEC | (*mode == 'r' ? 0 : O_CREAT) | (*mode == 'a' ? O_APPEND : 0);
}

// Checks and locks a freshly opened file. On false, errno holds the reason for the caller to
// report.
bool Prepare(int file, const char* mode, Sharing sharing) {
    struct stat status {};
    if (fstat(file, &status) != 0) return false;
    // Opening a folder for reading succeeds on this system, so it has to be refused here.
    if (S_ISDIR(status.st_mode)) {
        errno = EISDIR;
        return false;
    }
    // File systems without locks share everything.
    const int lock = std::strcspn(mode, "wa+") == std::strlen(mode) ? LOCK_SH : LOCK_EX;
    // LOCK_NB makes a taken lock fail at once instead of waiting. The lock belongs to the open
    // file and goes when the stream is closed. Streams opened as Free don't ask for it, so they
    // neither wait nor hinder.
    if (sharing == Sharing::ReadersOnly && flock(file, lock | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        return false;
    // Not before the lock: the file may be in use.
    return *mode != 'w' || !S_ISREG(status.st_mode) || ftruncate(file, 0) == 0;
}

// A slash at the end would lead to where the link points.
std::string NameOfLink(const qxstring& path) {
    // "links/a/" becomes "links/a", while "/" alone stays as it is.
    auto native = ToNative(path);
    while (native.size() > 1 && native.ends_with('/')) native.pop_back();
    return native;
}

// Compares unit by unit and case-sensitively; ListFolder lower-cases both sides first. At a star
// it tries the rest of the pattern on every remaining part of the name: "ab.txt" against "*.txt"
// tries "ab.txt", "b.txt" and then ".txt", which fits.
bool MatchesPattern(const char16_t* name, const char16_t* pattern) {
    for (; *pattern; ++name, ++pattern) {
        if (*pattern == u'*') {
            while (*pattern == u'*') ++pattern;
            // A star at the end takes whatever is left, even nothing.
            if (!*pattern) return true;
            for (; *name; ++name)
                if (MatchesPattern(name, pattern)) return true;
            return false;
        }
        if (!*name || (*pattern != u'?' && *pattern != *name)) return false;
    }
    // The pattern is used up, so the name has to be as well: "a" doesn't match "ab".
    return !*name;
}

} // namespace

std::optional<FileStatus> GetFileStatus(const qxstring& path) {
    struct statx status {};
    if (!Succeeded(statx(AT_FDCWD, ToNative(path).c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status) == 0))
        return {};
    // A file system that records no birth time leaves this bit unset; the time of the last status
    // change stands in then.
    const bool hasBirth = status.stx_mask & STATX_BTIME;
    return FileStatus{.isFolder = S_ISDIR(status.stx_mode),
                      .size = status.stx_size,
                      .created = hasBirth ? status.stx_btime.tv_sec : status.stx_ctime.tv_sec,
                      .accessed = status.stx_atime.tv_sec,
                      .modified = status.stx_mtime.tv_sec};
}

bool IsLink(const qxstring& path) {
    std::error_code error;
    return fs::is_symlink(NameOfLink(path), error);
}

std::FILE* OpenFile(const qxstring& path, const char* mode, Sharing sharing) {
    // strchr also finds the zero at the end of "rwa", so an empty mode needs a test of its own.
    if (!std::strchr("rwa", *mode) || !*mode) {
        SetLastError(ErrorInvalidParameter);
        return nullptr;
    }
    Descriptor file(open(ToNative(path).c_str(), OpenFlags(mode), 0666));
    std::FILE* stream = file >= 0 && Prepare(file, mode, sharing) ? fdopen(file, mode) : nullptr;
    // The stream now closes the descriptor. On failure the destructor does it, after the error was
    // recorded.
    if (Succeeded(stream != nullptr)) file.Release();
    return stream;
}

bool CreateNewFile(const qxstring& path) {
    // O_EXCL makes the test and the creation one step, so of two callers with the same name only
    // one succeeds.
    return Succeeded(Descriptor(open(ToNative(path).c_str(),
                                     O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600)) >= 0);
}

// Asks for a write lease, which the system grants only while nobody else has the file open, and
// gives it back at once. The answer holds for that moment only.
bool TryExclusiveAccess(const qxstring& path, bool createMissing) {
    // O_NONBLOCK keeps the open from waiting, for instance on a pipe without a writer or on a file
    // under somebody's lease.
    const Descriptor file(open(ToNative(path).c_str(),
                               O_RDONLY | O_CLOEXEC | O_NONBLOCK | (createMissing ? O_CREAT : 0), 0666));
    if (!Succeeded(file >= 0)) return false;
    // Somebody who opens the file during the lease makes the system signal it; SIGIO would end the process.
    fcntl(file, F_SETSIG, SIGURG);
    if (fcntl(file, F_SETLEASE, F_WRLCK) == 0) {
        fcntl(file, F_SETLEASE, F_UNLCK);
        return true;
    }
    // Other people's files and some file systems have no leases.
    if (errno != EAGAIN && (flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)) return true;
    SetLastError(ErrorSharingViolation);
    return false;
}

bool CopyFile(const qxstring& source, const qxstring& target, bool failIfExists) {
    const auto from = ToNative(source), to = ToNative(target);
    const auto option = failIfExists ? fs::copy_options::none : fs::copy_options::overwrite_existing;
    std::error_code error;
    if (!fs::copy_file(from, to, option, error)) return Succeeded(error);
    // The copy takes over the time of modification. Failing to set it doesn't fail the copy.
    fs::last_write_time(to, fs::last_write_time(from, error), error);
    return true;
}

// Removes the name, so of a link only the link goes, and whoever has the file open can go on using
// it.
bool DeleteFile(const qxstring& path) {
    return Succeeded(unlink(ToNative(path).c_str()) == 0);
}

bool RenameFile(const qxstring& source, const qxstring& target) {
    const auto from = ToNative(source);
    auto to = ToNative(target);
    // ToNative ignores case, so for "a\Read.txt" and "a\READ.TXT" both names come out as
    // "a/Read.txt". The new spelling is then taken from the last part of the target's text.
    if (to == from) { // unless only the case changes
        const auto& text = target.Text();
        to = fs::path(from).replace_filename(misc::WideToAnsi(text.substr(text.find_last_of(u"\\/") + 1)));
    }
    // RENAME_NOREPLACE refuses an existing target within the same step, so no file that appears
    // meanwhile is overwritten.
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return Succeeded(false);
    // The file system can't do that in one step; a second name is refused when the target exists, too.
    return Succeeded(link(from.c_str(), to.c_str()) == 0 && unlink(from.c_str()) == 0);
}

// Makes one level only: the parent has to exist, and a name that is taken is an error.
bool CreateFolder(const qxstring& path) {
    return Succeeded(mkdir(ToNative(path).c_str(), 0777) == 0);
}

bool DeleteTree(const qxstring& folder) {
    std::error_code error;
    // A folder that doesn't exist is no error here, so the result is true.
    fs::remove_all(NameOfLink(folder), error);
    return Succeeded(error);
}

// A link to a folder that holds it has no end.
static bool LeadsBack(const fs::path& path) {
    std::error_code error;
    if (!fs::is_symlink(path, error) || !fs::is_directory(path, error)) return false;
    const fs::path target = fs::canonical(path, error), folder = fs::canonical(path.parent_path(), error);
    // True when the target's components all begin the folder's path. A link in /a/b to /a leads
    // back, one to /a/c doesn't. Comparing components keeps /a/b from counting as the start of
    // /a/bc.
    return std::mismatch(target.begin(), target.end(), folder.begin(), folder.end()).first == target.end();
}

bool CopyTree(const qxstring& source, const qxstring& target, bool replaceTarget,
              const std::function<bool(const std::string& folder)>& isSkipped) {
    // Names are looked up once: without the target, another folder might match its name.
    const fs::path from = NameOfLink(source), to = NameOfLink(target);
    std::error_code error;
    std::vector<fs::directory_entry> entries; // all of them first, as the target may lie in the source
    constexpr auto followLinks = fs::directory_options::follow_directory_symlink;
    for (fs::recursive_directory_iterator entry(from, followLinks, error), end; !error && entry != end;
         entry.increment(error)) {
        // Such a link is neither entered nor copied; following it would repeat the tree without
        // end.
        if (LeadsBack(entry->path()))
            entry.disable_recursion_pending();
        else if (!isSkipped(entry->path().parent_path().string()))
            entries.push_back(*entry);
    }
    // The old target goes only after the source has been listed without an error.
    if (!error && replaceTarget) fs::remove_all(to, error);
    if (!error) fs::create_directories(to, error);
    // The walk lists a folder before what it holds, so folders exist by the time their files are
    // copied.
    for (const auto& entry : entries) {
        if (error) break;
        // With the source "src" and the target "dst", "src/a/b.txt" goes to "dst/a/b.txt".
        const fs::path copy = to / entry.path().lexically_relative(from);
        if (entry.is_directory(error)) {
            fs::create_directories(copy, error);
        } else if (fs::copy_file(entry.path(), copy, fs::copy_options::overwrite_existing, error)) {
            std::error_code ignored;
            fs::last_write_time(copy, entry.last_write_time(ignored), ignored);
        }
    }
    return Succeeded(error);
}

// Collects everything first, then filters and sorts by the lower-cased key, and returns the names
// in their own spelling.
std::vector<FolderEntry> ListFolder(const qxstring& folder, const qxstring& pattern) {
    const auto native = ToNative(folder);
    std::error_code error;
    fs::directory_iterator entry(native, error);
    if (!Succeeded(error)) return {};

    struct Candidate {
        qxstring key;
        FolderEntry entry;
    };
    // The iterator leaves these two out. They go through the pattern like other names, so "*.txt"
    // drops them.
    std::vector<Candidate> found{{".", {".", true}}, {"..", {"..", true}}};
    for (const fs::directory_iterator end; !error && entry != end; entry.increment(error)) {
        std::error_code unknown;
        const auto name = FromNative(entry->path().filename().string());
        if (name.IsEmpty() || name.Text().find(u'\\') != std::u16string::npos)
            continue; // no UTF-8, or it would lead elsewhere
        found.push_back({misc::ToLower(name), {name, entry->is_directory(unknown)}});
    }
    // Without this, "*.*" would miss names that have no dot. Other patterns are taken literally:
    // "a.*" doesn't match "a".
    const auto wanted = misc::ToLower(pattern == qxstring("*.*") ? "*" : pattern);
    std::erase_if(found, [&](const Candidate& candidate) {
        return !MatchesPattern(candidate.key.Text().c_str(), wanted.Text().c_str());
    });
    std::ranges::sort(found, [](const Candidate& a, const Candidate& b) {
        // Names that differ in case only have equal keys; their spelling then gives a fixed order.
        return a.key == b.key ? a.entry.name < b.entry.name : a.key < b.key;
    });
    std::vector<FolderEntry> entries;
    for (auto& candidate : found) entries.push_back(std::move(candidate.entry));
    return entries;
}

} // namespace platform
