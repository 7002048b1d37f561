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
    /// Hides the object and resets everything that its last user has set.
    virtual void doWhenReturnPool() = 0;
    /// Destroys the object for good. Calling this again is harmless.
    virtual void dispose() = 0;
    /// The class whose pool takes the object; null if there is none.
    virtual const engine::Class* getPoolType() const = 0;
    virtual bool isPoolDispose() const = 0;
    virtual void setReturnTime() = 0;
    /// Whether the object has lain in the pool long enough for PoolManager to pass over it if it is disposed.
    virtual bool checkGetInternval() const = 0;
};

}  // namespace client
