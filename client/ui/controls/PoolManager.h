#pragma once

#include "client/ui/controls/IPoolable.h"
#include "engine/core/Class.h"
#include "engine/core/Shared.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace client {

/// Keeps controls that are no longer shown, so that the next window can reuse them. Each class has its own
/// pool of limited size. Main thread only.
class PoolManager : public engine::Permanent {
public:
    /// Creates the pool of a class. Does nothing if there is one already.
    template <class Control>
    static void registPoolableType(std::size_t poolSize) {
        registPoolableType(engine::Class::of<Control>(), poolSize);
    }
    static void registPoolableType(const engine::Class& type, std::size_t poolSize);

    static bool hasPoolObject(const engine::Class& type);
    /// Takes an object of the class `type` out of its pool. If this returns null, the caller has to create a
    /// new object.
    static std::shared_ptr<IPoolable> getPoolObject(const engine::Class& type);
    /// Returns an object to its pool. If there is no room, disposes the object and returns false.
    static bool returnPoolObject(const std::shared_ptr<IPoolable>& object);

    /// Writes into the log how many objects each pool holds.
    static void showInfo();

private:
    struct Pool {
        const engine::Class* type;
        std::size_t poolSize;
        std::vector<std::shared_ptr<IPoolable>> objects;
    };
    static Pool* findPool(const engine::Class* type);

    static inline std::vector<Pool> pools;  // there are only a few pools, so a search is fast
};

}  // namespace client
