/*
 * Builds named memory blocks on POSIX shared memory, with a file lock as the creator's sign of
 * life. Create locks and sizes the block, Open tests that lock before it accepts one, and both
 * leave the mapping to Map. The object keeps its descriptor until destruction, because closing the
 * creator's would give up the lock.
 */
#include "platform/SharedMemory.h"

#include "platform/Errors.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

namespace platform {

// Keeps what follows the last backslash and adds the user id: for user 1000, Local\Block becomes
// /Block-1000. Without a backslash, npos + 1 wraps to 0 and the whole text stays.
static std::string NativeName(const misc::qxstring& name) {
    const std::u16string& text = name.Text();
    return "/" + misc::ToAnsi(qxstring(text.substr(text.rfind(u'\\') + 1))) + "-" + std::to_string(getuid());
}

// Owns the descriptor from here on: the new object keeps it, a failure closes it.
std::unique_ptr<SharedMemory> SharedMemory::Map(int file, std::size_t size, const std::string& ownName) {
    struct stat status;
    // Mapping beyond the block's end could succeed, but touching those pages would raise SIGBUS.
    void* const data = fstat(file, &status) == 0 && std::size_t(status.st_size) >= size
                           ? mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0)
                           : MAP_FAILED;
    if (data != MAP_FAILED) return std::unique_ptr<SharedMemory>(new SharedMemory(file, data, size, ownName));
    SetLastErrorFromErrno();
    close(file);
    return {};
}

// The creator holds a shared lock, so that others can tell a living block from one that a crash has left.
std::unique_ptr<SharedMemory> SharedMemory::Create(const misc::qxstring& name, std::size_t size) {
    const std::string nativeName = NativeName(name);
    const int file = shm_open(nativeName.c_str(), O_CREAT | O_RDWR, 0600);
    if (file >= 0 && flock(file, LOCK_SH | LOCK_NB) == 0 && ftruncate(file, off_t(size)) == 0)
        return Map(file, size, nativeName);
    SetLastErrorFromErrno();
    if (file >= 0) close(file);
    return {};
}

std::unique_ptr<SharedMemory> SharedMemory::Open(const misc::qxstring& name, std::size_t size) {
    const std::string nativeName = NativeName(name);
    const int file = shm_open(nativeName.c_str(), O_RDWR, 0);
    if (file < 0) {
        SetLastErrorFromErrno();
        return {};
    }
    // The exclusive lock is granted only when no creator holds the shared one, so the block is a
    // leftover: its name goes and the caller hears that nothing was found.
    if (flock(file, LOCK_EX | LOCK_NB) == 0) {
        shm_unlink(nativeName.c_str());
        close(file);
        SetLastError(ErrorFileNotFound);
        return {};
    }
    return Map(file, size, {});
}

SharedMemory::~SharedMemory() {
    munmap(mData, mSize);
    if (!mOwnName.empty()) shm_unlink(mOwnName.c_str());
    close(mFile);
}

void SleepMilliseconds(std::uint32_t milliseconds) {
    // 1500 becomes 1 s and 500000000 ns; nanosleep refuses a nanosecond part of a full second.
    const timespec duration{time_t(milliseconds / 1000), long(milliseconds % 1000) * 1000000};
    nanosleep(&duration, nullptr);
}

} // namespace platform
