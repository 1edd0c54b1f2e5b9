#pragma once
#include "misc/src/qxstring.h"

// What went wrong in the calling thread's last call of this layer: a number that callers compare, and a text.
namespace platform {

enum ErrorCode : std::uint32_t {
    ErrorNone = 0,
    ErrorFileNotFound = 2,
    ErrorPathNotFound = 3,
    ErrorTooManyOpenFiles = 4,
    ErrorAccessDenied = 5,
    ErrorInvalidHandle = 6,
    ErrorOutOfMemory = 8,
    ErrorOtherDevice = 17,
    ErrorGeneralFailure = 31,
    ErrorSharingViolation = 32,
    ErrorNotSupported = 50,
    ErrorInvalidParameter = 87,
    ErrorDiskFull = 112,
    ErrorInvalidName = 123,
    ErrorModuleNotFound = 126,
    ErrorSymbolNotFound = 127,
    ErrorFolderNotEmpty = 145,
    ErrorAlreadyExists = 183,
    ErrorNameTooLong = 206,
    ErrorMoreData = 234,
    ErrorNoMoreItems = 259,
    ErrorBackgroundModeBegun = 400,
    ErrorBackgroundModeNotBegun = 401
};

std::uint32_t GetLastError() noexcept;

// A text, such as that of the dynamic loader, replaces the general one of the code while this is the thread's
// last error.
void SetLastError(std::uint32_t code, const misc::qxstring& text = {}) noexcept;

// For a system call that has just failed.
void SetLastErrorFromErrno() noexcept;

// A short text with a line break; empty for an unknown code.
misc::qxstring SystemMessage(std::uint32_t code);

} // namespace platform
