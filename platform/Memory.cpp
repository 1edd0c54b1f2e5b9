/*
 * Hands the heap's free pages back, keeping no spare room.
 */
#include "platform/Memory.h"

#include <malloc.h>

namespace platform {

void ReleaseFreeMemory() {
    malloc_trim(0);
}

} // namespace platform
