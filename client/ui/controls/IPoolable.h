#pragma once

namespace engine {
class Class;
}

namespace client {

/// An object that PoolManager can keep in a pool and reuse.
class IPoolable {
public:
    virtual ~IPoolable() = default;

    virtual void doWhenGetOutPool() = 0;
    /// Hides the object and resets everything that its last user has set.
    virtual void doWhenReturnPool() = 0;
    /// Destroys the object, so that it can't be reused. Calling this again is harmless.
    virtual void dispose() = 0;
    /// The class to whose pool the object returns; null if it isn't pooled.
    virtual const engine::Class* getPoolType() const = 0;
    virtual bool isPoolDispose() const = 0;
    virtual void setReturnTime() = 0;
    /// True if the object has been in its pool for some time. If PoolManager::getPoolObject() finds a
    /// disposed object that was returned only recently, it returns null and doesn't try the next object.
    virtual bool checkGetInternval() const = 0;
};

}  // namespace client
