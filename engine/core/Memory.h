#pragma once

#include <cstdint>

namespace engine {

/// What the process holds in memory, or 0 when the system doesn't tell.
std::int64_t memoryInUseKiB();

}  // namespace engine
