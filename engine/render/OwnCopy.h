#pragma once

#include "engine/core/Handle.h"
#include "engine/core/MainThread.h"

#include <utility>

namespace engine {

/// Shows an asset that others may show, too, until somebody wants to change it here: then it gets a copy of
/// its own, which goes with the last one that holds it. `T` has a copy() and counts its `holders`, -1 for
/// what wasn't made here.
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

    /// Takes over a new one.
    static OwnCopy of(T& made) {
        made.holders = 0;
        OwnCopy copy(made);
        copy.isMaker = true;
        return copy;
    }

    const Handle<T>& shared() const { return asset; }
    Handle<T> own() {
        if (asset && !isMaker && asset->holders != 1) *this = of(asset->copy());
        isMaker = static_cast<bool>(asset);  // also of what came from an object that was copied
        return asset;
    }
    /// It is such a copy, and would go if nobody held it.
    bool isCounted() const { return asset && asset->holders >= 0; }

    /// What a copy of the object shows: the same, but what was made for one alone is copied along.
    Handle<T> forCopiedObject() const { return asset && isMaker ? of(asset->copy()).asset : asset; }

private:
    void hold(int change) {
        if (!asset || asset->holders < 0) return;
        asset->holders += change;
        // Until the next frame another one may take it.
        if (asset->holders == 0)
            mainThread::post([dropped = asset] {
                if (dropped && dropped->holders == 0) dropped->destroy();
            });
    }

    Handle<T> asset;
    bool isMaker = false;
};

}  // namespace engine
