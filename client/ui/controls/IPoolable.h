#pragma once

namespace engine {
class Class;
}

namespace client {

/// What a pool can hold.
class IPoolable {
public:
    virtual ~IPoolable() = default;

    virtual void doWhenGetOutPool() = 0;
    /// Hides it, and forgets all that its last user told it.
    virtual void doWhenReturnPool() = 0;
    /// For good. Harmless a second time.
    virtual void dispose() = 0;
    /// Its own class; null for what belongs into no pool.
    virtual const engine::Class* getPoolType() const = 0;
    virtual bool isPoolDispose() const = 0;
    virtual void setReturnTime() = 0;
    /// It has lain in the pool for so long that it may be dropped there.
    virtual bool checkGetInternval() const = 0;
};

}  // namespace client
