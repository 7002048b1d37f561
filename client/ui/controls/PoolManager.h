#pragma once

#include "client/ui/controls/IPoolable.h"
#include "engine/core/Class.h"
#include "engine/core/Shared.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace client {

/// Keeps controls that nobody shows any more, so that the next window needn't make them anew. Each class has
/// its own pool with a limit. Main thread only.
class PoolManager : public engine::Permanent {
public:
    /// Makes the pool of a class. If there is one already, nothing changes.
    template <class Control>
    static void registPoolableType(std::size_t poolSize) {
        registPoolableType(engine::Class::of<Control>(), poolSize);
    }
    static void registPoolableType(const engine::Class& type, std::size_t poolSize);

    static bool hasPoolObject(const engine::Class& type);
    /// The latest one that came back, ready for use; null when there is none.
    static std::shared_ptr<IPoolable> getPoolObject(const engine::Class& type);
    /// Disposes an object for which there is no room, and returns false.
    static bool returnPoolObject(const std::shared_ptr<IPoolable>& object);

    /// Writes into the log how many objects each pool holds.
    static void showInfo();

private:
    struct Pool {
        const engine::Class* type;
        std::size_t poolSize;
        std::vector<std::shared_ptr<IPoolable>> objects;
    };
    static Pool* find(const engine::Class* type);

    static inline std::vector<Pool> pools;  // so few that searching all of them is fast
};

}  // namespace client
