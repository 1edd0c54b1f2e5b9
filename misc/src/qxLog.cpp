#include "misc/src/qxLog.h"

#include "misc/src/NumberText.h"
#include "misc/src/qxException.h"
#include "misc/src/qxFileSystem.h"
#include "misc/src/qxOFStream.h"
#include "platform/Clock.h"

#include <map>
#include <mutex>

struct qxLog::State {
    qxstring fileName = MakeFileName();
    std::int32_t minimumLevel = 0;
    bool showTime = true, showLocation = true, showLevel = true;
    std::recursive_mutex lock;

    static qxstring MakeFileName() try {
        const std::tm now = platform::GetLocalTime();
        qxstring name = misc::qxFileSystem::GetTempFolder(false) + u"qxlog";
        for (const int number :
             {now.tm_hour, now.tm_min, now.tm_sec, now.tm_mday, now.tm_mon + 1, now.tm_year + 1900})
            name += u"-" + misc::ToString(number);
        return name + u".txt";
    } catch (const misc::qxException&) {
        return {};
    }
};

using Guard = std::lock_guard<std::recursive_mutex>;

// Never destroyed, as late destructors may write.
qxLog::State& qxLog::GetState() {
    static State& state = *new State;
    return state;
}

static const char16_t* TextOf(std::int32_t level) {
    switch (level) {
    case qxLog::Debug:
        return u"Debug  :";
    case qxLog::Warning:
        return u"Warning:";
    case qxLog::Error:
        return u"Error  :";
    default:
        return u"Unknown:";
    }
}

static qxstring GetTimeText() {
    const std::tm now = platform::GetLocalTime();
    char text[64];
    if (!asctime_r(&now, text)) return {};
    return qxstring(text, std::int32_t(std::char_traits<char>::length(text)) - 1); // without the line break
}

void qxLog::Write(const qxstring& message, const qxstring& location, std::uint32_t lineNumber,
                  std::int32_t level) {
    State& state = GetState();
    const Guard guard(state.lock);
    if (level < state.minimumLevel) return;
    qxstring line;
    if (state.showLevel) line += TextOf(level);
    if (state.showTime) line += GetTimeText() + u": ";
    line += message;
    if (!location.IsEmpty() && state.showLocation) {
        line += u", location: " + location;
        if (lineNumber != NoLineNumber) line += u":" + misc::ToString(lineNumber);
    }
    AppendToFile(state.fileName, line + u"\n");
}

void qxLog::AppendToFile(const qxstring& path, const qxstring& text) {
    try {
        misc::qxOFStream file(path, std::ios_base::out | std::ios_base::app, misc::TextEncoding::Utf16);
        misc::operator<<(file, text);
        file.close();
    } catch (...) {
        // a log must not stop the work
    }
}

qxstring qxLog::GetFileName() {
    const Guard guard(GetState().lock);
    return GetState().fileName;
}

void qxLog::SetFileName(const qxstring& path) {
    const Guard guard(GetState().lock);
    GetState().fileName = path;
}

void qxLog::SetMinimumLevel(std::int32_t level) {
    const Guard guard(GetState().lock);
    GetState().minimumLevel = level;
}

bool qxLog::IsEnabled() {
    const Guard guard(GetState().lock);
    return GetState().minimumLevel != Unlabelled;
}

void qxLog::SetFormat(bool showTime, bool showLocation, bool showLevel) {
    State& state = GetState();
    const Guard guard(state.lock);
    state.showTime = showTime;
    state.showLocation = showLocation;
    state.showLevel = showLevel;
}

qxLog& qxLog::Instance() {
    static qxLog log;
    if (!GetFileName().IsEmpty()) {
        SetMinimumLevel(0);
        SetFormat(false, false, false);
    }
    return log;
}

qxLog& qxLog::operator<<(const qxstring& message) {
    Write(message);
    return *this;
}
qxLog& qxLog::operator<<(double value) {
    constexpr std::uint16_t decimals = 16;
    return *this << misc::ToString(value, decimals);
}
qxLog& qxLog::operator<<(std::uint64_t value) {
    return *this << misc::ToString(value);
}

namespace {

class qxRunsCounter {
public:
    static qxRunsCounter& Instance() {
        static qxRunsCounter& counter = *new qxRunsCounter;
        return counter;
    }
    std::uint64_t CountRun(const qxstring& name) { // returns the earlier ones
        const std::lock_guard guard(mLock);
        return mRuns[name]++;
    }

private:
    std::map<qxstring, std::uint64_t> mRuns;
    std::mutex mLock;
};

} // namespace

qxLogScope::qxLogScope(const qxstring& name, std::uint64_t tag)
    : mName(name), mTag(tag), mRun(qxRunsCounter::Instance().CountRun(name)) {
    qxLog::Write(u"-> [" + misc::ToString(mRun) + u"] " + mName);
}

qxLogScope::~qxLogScope() {
    qxLog::Write(u"<- [" + misc::ToString(mRun) + u"] " + mName +
                 (std::uncaught_exceptions() > 0 ? u" [exception]" : u""));
}
