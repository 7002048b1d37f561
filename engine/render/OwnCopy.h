#pragma once

#include "engine/core/Handle.h"
#include "engine/core/MainThread.h"

#include <utility>

namespace engine {

/// Holds an asset that others may show, too. own() replaces it by a copy that may be changed here. The copy
/// is destroyed when no OwnCopy holds it any more. `T` has a copy() and a number `holders`: how many hold
/// such a copy, or -1 for an asset that wasn't made here.
template <class T>
class OwnCopy {
public:
    OwnCopy(Handle<T> asset = nullptr) : asset(asset) { hold(1); }
    OwnCopy(const OwnCopy& other) : OwnCopy(other.asset) {}
    OwnCopy(OwnCopy&& other) noexcept
        : asset(std::exchange(other.asset, nullptr)), isMaker(std::exchange(other.isMaker, false)) {}
    OwnCopy& operator=(OwnCopy other) noexcept {
        std::swap(asset, other.asset);
        std::swap(isMaker, other.isMaker);
        return *this;
    }
    ~OwnCopy() { hold(-1); }

    /// Takes over a new asset, which is then treated like a copy.
    static OwnCopy of(T& made) {
        made.holders = 0;
        OwnCopy copy(made);
        copy.isMaker = true;
        return copy;
    }

    const Handle<T>& shared() const { return asset; }
    Handle<T> own() {
        if (asset && !isMaker && asset->holders != 1) *this = of(asset->copy());
        isMaker = static_cast<bool>(asset);  // also for a copy that forCopiedObject() has made
        return asset;
    }
    /// True for a copy that is destroyed when no OwnCopy holds it.
    bool isCounted() const { return asset && asset->holders >= 0; }

    /// For a copy of the object: an asset of this object alone is copied, another one is shared.
    Handle<T> forCopiedObject() const { return asset && isMaker ? of(asset->copy()).asset : asset; }

private:
    void hold(int change) {
        if (!asset || asset->holders < 0) return;
        asset->holders += change;
        // Destroyed in the next frame, because another OwnCopy may take it until then.
        if (asset->holders == 0)
            mainThread::post([dropped = asset] {
                if (dropped && dropped->holders == 0) dropped->destroy();
            });
    }

    Handle<T> asset;
    bool isMaker = false;
};

}  // namespace engine
