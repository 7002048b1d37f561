#pragma once

#include <cstdint>

namespace engine {

/// The physical memory that the process uses, or 0 if the system doesn't report it.
std::int64_t memoryInUseKiB();

/// Keeps freed memory in the process instead of giving it back to the system, since the next frame will need
/// it again. Call this before anything else.
void keepFreedMemory();

}  // namespace engine
