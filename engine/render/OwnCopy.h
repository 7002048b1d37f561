#pragma once

#include "engine/core/Handle.h"
#include "engine/core/MainThread.h"

#include <utility>

namespace engine {

/// Holds an asset that others may use, too. own() replaces the asset by a copy, which can be changed for this
/// holder alone. The copy is destroyed when no OwnCopy holds it any more. `T` needs a copy() and an integer
/// `holderCount`. For such a copy, this is the number of OwnCopy objects that hold it; for any other asset,
/// it is -1.
template <class T>
class OwnCopy {
public:
    OwnCopy(Handle<T> asset = nullptr) : asset(asset) { changeHolderCount(1); }
    OwnCopy(const OwnCopy& other) : OwnCopy(other.asset) {}
    OwnCopy(OwnCopy&& other) noexcept
        : asset(std::exchange(other.asset, nullptr)), isOwner(std::exchange(other.isOwner, false)) {}
    OwnCopy& operator=(OwnCopy other) noexcept {
        std::swap(asset, other.asset);
        std::swap(isOwner, other.isOwner);
        return *this;
    }
    ~OwnCopy() { changeHolderCount(-1); }

    /// Takes over a new asset, and treats it like a copy that own() has made.
    static OwnCopy adopt(T& newAsset) {
        newAsset.holderCount = 0;
        OwnCopy copy(newAsset);
        copy.isOwner = true;
        return copy;
    }

    const Handle<T>& shared() const { return asset; }
    Handle<T> own() {
        // A copy from assetForObjectCopy() already belongs to this holder alone, so it isn't copied again.
        if (asset && !isOwner && asset->holderCount != 1) *this = adopt(asset->copy());
        isOwner = static_cast<bool>(asset);
        return asset;
    }
    bool isReferenceCounted() const { return asset && asset->holderCount >= 0; }

    /// Called when the scene object is copied. Returns the asset for the new object: a copy if the asset
    /// belongs to this object alone, else the shared asset.
    Handle<T> assetForObjectCopy() const { return asset && isOwner ? adopt(asset->copy()).asset : asset; }

private:
    void changeHolderCount(int difference) {
        if (!asset || asset->holderCount < 0) return;
        asset->holderCount += difference;
        // The asset is destroyed in the next frame, unless another OwnCopy holds it by then.
        if (asset->holderCount == 0)
            mainThread::post([releasedAsset = asset] {
                if (releasedAsset && releasedAsset->holderCount == 0) releasedAsset->destroy();
            });
    }

    Handle<T> asset;
    bool isOwner = false;
};

}  // namespace engine
