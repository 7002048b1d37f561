#include "engine/core/Memory.h"

#include <unistd.h>

#include <fstream>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace engine {

std::int64_t memoryInUseKiB() {
    std::ifstream file("/proc/self/statm");
    std::int64_t totalPages = 0;
    std::int64_t residentPages = 0;
    file >> totalPages >> residentPages;
    return residentPages * sysconf(_SC_PAGESIZE) / 1024;
}

void keepFreedMemory() {
#ifdef __GLIBC__
    // Without these limits, a frame that allocates and frees large buffers spends most of its time on getting
    // memory pages from the system.
    mallopt(M_TRIM_THRESHOLD, 512 << 20);
    mallopt(M_MMAP_THRESHOLD, 64 << 20);
    // All threads share one arena, so that the graphics driver can reuse the memory of pictures that worker
    // threads have decoded.
    mallopt(M_ARENA_MAX, 1);
#endif
}

}  // namespace engine
