#pragma once
#include "misc/src/qxstring.h"

// The process's log for diagnostics: a text file that is complete after every line. What can't be written is
// lost without notice.
class qxLog {
public:
    enum Level : std::int32_t { Debug = 0, Warning = 1, Error = 2, Unlabelled = 10 };
    static constexpr std::uint32_t NoLineNumber = 0xFFFFFFFF;

    static void Write(const qxstring& message, const qxstring& location = {},
                      std::uint32_t lineNumber = NoLineNumber, std::int32_t level = Unlabelled);

    // At first a new file in the temporary folder, named after the time. Empty without such a folder.
    static qxstring GetFileName();
    static void SetFileName(const qxstring& path);
    static void SetMinimumLevel(std::int32_t level);
    static bool IsEnabled();
    static void SetFormat(bool showTime, bool showLocation, bool showLevel);
    // For insertion. Lines then hold nothing but their message.
    static qxLog& Instance();

    qxLog& operator<<(const qxstring& message);
    qxLog& operator<<(double);
    qxLog& operator<<(std::uint64_t);

private:
    qxLog() = default;
    struct State;
    static State& GetState();
    static void AppendToFile(const qxstring& path, const qxstring& text);
};

// Writes a line where a function begins and where it ends, with the number of its earlier runs.
class qxLogScope {
public:
    explicit qxLogScope(const qxstring& name, std::uint64_t tag = 0);
    ~qxLogScope();
    qxLogScope(const qxLogScope&) = delete;
    qxLogScope& operator=(const qxLogScope&) = delete;

private:
    qxstring mName;
    [[maybe_unused]] std::uint64_t mTag; // for a debugger
    std::uint64_t mRun;
};
