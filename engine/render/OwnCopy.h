#pragma once

#include "engine/core/Handle.h"

#include <utility>

namespace engine {

/// Shows an asset that others may show, too, until somebody wants to change it here: then it gets a copy of
/// its own, which goes with the last one that shows it. `T` has a copy() and counts its `holders`, 0 for what
/// wasn't made here.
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
        made.holders = 1;
        OwnCopy copy;
        copy.asset = made;
        copy.isMaker = true;
        return copy;
    }

    const Handle<T>& shared() const { return asset; }
    Handle<T> own() {
        if (asset && !isMaker && asset->holders != 1) *this = of(asset->copy());
        return asset;
    }

private:
    void hold(int change) {
        if (!asset || asset->holders == 0) return;
        asset->holders += change;
        if (asset->holders == 0) asset->destroy();
    }

    Handle<T> asset;
    bool isMaker = false;
};

}  // namespace engine
