/*
 * Tells the numbers of the process and thread, reads the environment, and runs other programs.
 * RunProgram blocks the calling thread until the child has ended.
 */
#include "platform/Process.h"

#include "platform/Errors.h"
#include "platform/Paths.h"

#include <cerrno>
#include <cstdlib>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {

std::uint32_t GetProcessId() {
    return std::uint32_t(getpid());
}

std::uint32_t GetThreadId() {
    return std::uint32_t(gettid());
}

bool RunProgram(const misc::qxstring& path, const std::vector<std::string>& arguments) {
    std::string program = ToNative(path);
    std::vector<std::string> words = arguments;
    // The pointers lead into program and words, so neither may change until the spawn is done. The
    // program's path comes first, and a null ends the list.
    std::vector<char*> pointers{program.data()};
    for (std::string& word : words) pointers.push_back(word.data());
    pointers.push_back(nullptr);
    pid_t process;
    const int error = posix_spawn(&process, program.c_str(), nullptr, nullptr, pointers.data(), environ);
    if (error) {
        // posix_spawn returns its error instead of setting errno.
        errno = error;
        SetLastErrorFromErrno();
        return false;
    }
    // A signal may interrupt the wait, which then starts again. The exit status isn't kept, so
    // true says only that the program was started.
    while (waitpid(process, nullptr, 0) < 0 && errno == EINTR) {
    }
    return true;
}

std::string GetEnvironmentText(const char* name) {
    const char* const text = std::getenv(name);
    return text ? text : "";
}

} // namespace platform
