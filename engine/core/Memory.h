#pragma once

#include <cstdint>

namespace engine {

/// What the process holds in memory, or 0 when the system doesn't tell.
std::int64_t memoryInUseKiB();

/// Keeps freed memory in the process instead of giving it back to the system, since the next frame needs as
/// much again. To be called before anything else.
void keepFreedMemory();

}  // namespace engine
