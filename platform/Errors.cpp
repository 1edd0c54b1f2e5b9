#include "platform/Errors.h"

#include <algorithm>
#include <cerrno>
#include <iterator>

namespace platform {
namespace {

// Late destructors fail too, so this has none of its own.
struct LastError {
    std::uint32_t code;
    std::size_t length;
    char16_t text[512]; // longer ones are cut
};
thread_local constinit LastError Last{};

struct Message {
    std::uint32_t code;
    const char* text;
};
constexpr Message Messages[] = {
    {ErrorNone, "No error."},
    {ErrorFileNotFound, "File not found."},
    {ErrorPathNotFound, "Folder not found."},
    {ErrorTooManyOpenFiles, "Too many open files."},
    {ErrorAccessDenied, "Access denied."},
    {ErrorInvalidHandle, "Invalid handle."},
    {ErrorOutOfMemory, "Out of memory."},
    {ErrorOtherDevice, "The target is on another device."},
    {ErrorGeneralFailure, "The system reported a failure."},
    {ErrorSharingViolation, "The file is in use."},
    {ErrorNotSupported, "Not supported."},
    {ErrorInvalidParameter, "Invalid parameter."},
    {ErrorDiskFull, "No space left on the device."},
    {ErrorInvalidName, "Invalid name."},
    {ErrorModuleNotFound, "Library not found."},
    {ErrorSymbolNotFound, "Symbol not found."},
    {ErrorFolderNotEmpty, "The folder is not empty."},
    {ErrorAlreadyExists, "The target exists already."},
    {ErrorNameTooLong, "The name is too long."},
    {ErrorMoreData, "More data is available."},
    {ErrorNoMoreItems, "No more items."},
    {ErrorBackgroundModeBegun, "The thread is in background mode already."},
    {ErrorBackgroundModeNotBegun, "The thread is not in background mode."},
};

std::uint32_t FromErrno(int number) {
    switch (number) {
    case 0:
        return ErrorNone;
    case ENOENT:
        return ErrorFileNotFound;
    case ENOTDIR:
        return ErrorPathNotFound;
    case EMFILE:
    case ENFILE:
        return ErrorTooManyOpenFiles;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
    case ELOOP:
        return ErrorAccessDenied;
    case EBADF:
        return ErrorInvalidHandle;
    case ENOMEM:
        return ErrorOutOfMemory;
    case EXDEV:
        return ErrorOtherDevice;
    case EAGAIN:
    case EBUSY:
    case ETXTBSY:
        return ErrorSharingViolation;
    case ENOSYS:
    case EOPNOTSUPP:
        return ErrorNotSupported;
    case EINVAL:
        return ErrorInvalidParameter;
    case ENOSPC:
    case EDQUOT:
        return ErrorDiskFull;
    case ENOTEMPTY:
        return ErrorFolderNotEmpty;
    case EEXIST:
        return ErrorAlreadyExists;
    case ENAMETOOLONG:
        return ErrorNameTooLong;
    default:
        return ErrorGeneralFailure;
    }
}

} // namespace

std::uint32_t GetLastError() noexcept {
    return Last.code;
}

void SetLastError(std::uint32_t code, const misc::qxstring& text) noexcept {
    Last.code = code;
    Last.length = std::min(text.Text().size(), std::size(Last.text));
    std::copy_n(text.Text().data(), Last.length, Last.text);
}

void SetLastErrorFromErrno() noexcept {
    SetLastError(FromErrno(errno));
}

misc::qxstring SystemMessage(std::uint32_t code) {
    const char* const lineBreak = "\r\n";
    if (code == Last.code && Last.length > 0)
        return misc::qxstring(Last.text, std::int32_t(Last.length)) + lineBreak;
    const auto message = std::ranges::find(Messages, code, &Message::code);
    return message == std::end(Messages) ? misc::qxstring() : misc::qxstring(message->text) + lineBreak;
}

} // namespace platform
