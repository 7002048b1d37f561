#include "engine/core/Memory.h"

#include <unistd.h>

#include <fstream>

namespace engine {

std::int64_t memoryInUseKiB() {
    std::ifstream file("/proc/self/statm");
    std::int64_t whole = 0;
    std::int64_t resident = 0;
    file >> whole >> resident;
    return resident * sysconf(_SC_PAGESIZE) / 1024;
}

}  // namespace engine
