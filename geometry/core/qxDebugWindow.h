#pragma once
#include "geometry/core/qxTPoint.h"
#include "platform/SharedMemory.h"

// Shows points in a separate program. It makes two blocks of shared memory, one for a message and one that
// says whose turn it is; without that program, sending throws.

struct qxDebugWindowMessage {
    static constexpr std::uint32_t MaxCount = 9999;
    enum Phase : std::uint32_t { SinglePoint, FirstPart, FurtherPart, EndOfList, Command };

    qxTPoint3d<float> points[MaxCount]{};
    std::uint32_t kind = 0, phase = SinglePoint, count = 0;
};
static_assert(sizeof(qxDebugWindowMessage) == 120000);

enum qxDebugWindowStatus : std::uint32_t { qxWindowIsReady = 1, qxMessageIsPresent = 2 };

void SendDebugPoint(const qxTPoint3d<float>&);
void SendDebugPointList(const std::vector<qxTPoint3d<float>>&, std::uint32_t kind); // 1, 2, 5, 6 or 10
void SendDebugCommand(std::uint32_t kind, std::uint32_t argument);
void SendDebugMessage(const qxDebugWindowMessage&); // waits for the window
template<class T> void ShowInDebugWindow(const qxTPoint3d<T>& p) {
    SendDebugPoint({float(p.x), float(p.y), float(p.z)});
}

std::uint32_t ReadDebugStatus();
void WriteDebugStatus(std::uint32_t);
void WriteDebugMessage(const qxDebugWindowMessage&);

// The window's side. After a message it says with WriteDebugStatus that it is ready for the next.
class qxDebugWindowServer {
public:
    void Create();
    void Close();

private:
    std::unique_ptr<platform::SharedMemory> mData, mFlag;
};
std::unique_ptr<qxDebugWindowMessage> ReceiveDebugMessage();
