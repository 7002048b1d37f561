#pragma once

#include <cstdint>

namespace engine {

/// What the process holds in memory, or 0 when the system doesn't tell.
std::int64_t memoryInUseKiB();

/// What is freed stays with the process, which needs as much again in the next frame. To be called before
/// anything else.
void keepFreedMemory();

}  // namespace engine
