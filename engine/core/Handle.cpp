#include "engine/core/Handle.h"

#include "engine/core/CallStack.h"
#include "engine/core/Error.h"

#include <memory>
#include <mutex>
#include <vector>

namespace engine {
namespace {

// Assets are also made on worker threads, so a mutex guards taking and returning slots. Reading a handle
// needs no mutex, since only the main thread does it.
struct SlotPool {
    std::mutex mutex;
    std::vector<std::unique_ptr<detail::Slot[]>> blocks;
    std::vector<detail::Slot*> freeSlots;

    detail::Slot* acquire() {
        const std::lock_guard lock(mutex);
        if (freeSlots.empty()) {
            constexpr std::size_t blockSize = 1024;
            blocks.push_back(std::make_unique<detail::Slot[]>(blockSize));
            for (std::size_t i = blockSize; i-- > 0;) freeSlots.push_back(&blocks.back()[i]);
        }
        detail::Slot* slot = freeSlots.back();
        freeSlots.pop_back();
        return slot;
    }

    void release(detail::Slot* slot) {
        const std::lock_guard lock(mutex);
        freeSlots.push_back(slot);
    }
};

// The slots are never destroyed, since handles in static objects are read until the end of the process.
SlotPool& slotPool() {
    static SlotPool& instance = *new SlotPool;
    return instance;
}

}  // namespace

Tracked::Tracked() : slot(slotPool().acquire()), generation(slot->generation) {
    slot->object = this;
}

Tracked::~Tracked() {
    markDestroyed();
    slotPool().release(slot);
}

void Tracked::markDestroyed() {
    if (!isDestroyed()) ++slot->generation;
}

void detail::throwMissingObject(const std::type_info& type) {
    throw MissingObjectError("there is no {} any more, or there never was one", shortTypeName(type));
}

}  // namespace engine
