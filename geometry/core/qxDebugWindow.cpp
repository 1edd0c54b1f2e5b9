#include "geometry/core/qxDebugWindow.h"

#include <atomic>
#include <cstring>

using platform::SharedMemory;

static constexpr char16_t DataName[] = u"Local\\qxDebugExtWindow",
                          FlagName[] = u"Local\\qxDebugExtWindowFlag";
static constexpr std::size_t DataSize = 131072, FlagSize = 8;

static std::unique_ptr<SharedMemory> Open(const char16_t* name, std::size_t size, const char16_t* error) {
    auto block = SharedMemory::Open(name, size);
    if (!block) throw misc::qxException(0, error);
    return block;
}
static auto OpenData() {
    return Open(DataName, DataSize, u"Could not open file mapping object");
}
static auto OpenFlag() {
    return Open(FlagName, FlagSize, u"Could not open status mapping object");
}
static std::atomic_ref<std::uint32_t> StatusIn(const SharedMemory& flag) {
    return std::atomic_ref(*static_cast<std::uint32_t*>(flag.GetData()));
}

std::uint32_t ReadDebugStatus() {
    return StatusIn(*OpenFlag());
}
void WriteDebugStatus(std::uint32_t status) {
    StatusIn(*OpenFlag()) = status;
}

void WriteDebugMessage(const qxDebugWindowMessage& message) {
    std::memcpy(OpenData()->GetData(), &message, sizeof message);
    WriteDebugStatus(qxMessageIsPresent);
}

void SendDebugMessage(const qxDebugWindowMessage& message) {
    constexpr int longestWait = 10000; // ms; the window may have gone without a word
    for (int waited = 0; ReadDebugStatus() != qxWindowIsReady; ++waited) {
        if (waited == longestWait) throw misc::qxException(0, u"The debug window doesn't answer.");
        platform::SleepMilliseconds(1);
    }
    WriteDebugMessage(message);
}

void SendDebugPoint(const qxTPoint3d<float>& point) {
    const auto message = std::make_unique<qxDebugWindowMessage>();
    message->points[0] = point;
    message->count = 1;
    SendDebugMessage(*message);
}

void SendDebugPointList(const std::vector<qxTPoint3d<float>>& points, std::uint32_t kind) {
    constexpr std::uint32_t knownKinds = 0x466;
    if (kind > 10 || !(knownKinds >> kind & 1)) return;
    const auto message = std::make_unique<qxDebugWindowMessage>();
    message->kind = kind;
    message->phase = qxDebugWindowMessage::FirstPart;
    for (std::size_t i = 0; i < points.size(); i += message->count) {
        message->count =
            std::uint32_t(std::min<std::size_t>(points.size() - i, qxDebugWindowMessage::MaxCount));
        std::copy_n(points.begin() + std::ptrdiff_t(i), message->count, message->points);
        SendDebugMessage(*message);
        message->phase = qxDebugWindowMessage::FurtherPart;
    }
    const auto end = std::make_unique<qxDebugWindowMessage>();
    end->kind = kind;
    end->phase = qxDebugWindowMessage::EndOfList;
    SendDebugMessage(*end);
}

void SendDebugCommand(std::uint32_t kind, std::uint32_t argument) {
    const auto message = std::make_unique<qxDebugWindowMessage>();
    message->kind = kind;
    message->phase = qxDebugWindowMessage::Command;
    message->count = argument;
    SendDebugMessage(*message);
}

void qxDebugWindowServer::Create() {
    mData = SharedMemory::Create(DataName, DataSize);
    if (!mData)
        throw misc::qxException(0, u"Could not create file mapping object. Be sure that you launch "
                                   u"executable file as administrator.");
    mFlag = SharedMemory::Create(FlagName, FlagSize);
    if (!mFlag)
        throw misc::qxException(0, u"Could not create flag mapping object. Be sure that you launch "
                                   u"executable file as administrator.");
    StatusIn(*mFlag) = qxWindowIsReady;
}

void qxDebugWindowServer::Close() {
    mData.reset();
    mFlag.reset();
}

std::unique_ptr<qxDebugWindowMessage> ReceiveDebugMessage() {
    auto message = std::make_unique<qxDebugWindowMessage>();
    std::memcpy(static_cast<void*>(message.get()), OpenData()->GetData(), sizeof *message);
    return message;
}
