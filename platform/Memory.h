#pragma once

namespace platform {

void ReleaseFreeMemory(); // of the heap, to the system

} // namespace platform
