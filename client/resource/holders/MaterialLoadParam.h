#pragma once

#include "client/resource/holders/BundleLoadParam.h"

#include <string>
#include <unordered_map>

namespace engine {
class Material;
}

namespace client {

/// A loaded bundle of materials that many objects share. LoadManager never frees it, and Destroy() doesn't
/// destroy its assets, because objects may still use them.
class MaterialLoadParam : public BundleLoadParam {
public:
    MaterialLoadParam() : BundleLoadParam(CopyToLocalFolder::ifEncrypted) {}

    /// Null if the bundle has no such material.
    engine::Handle<engine::Material> getMaterial(const std::string& name);

    bool checkDispose(bool /*ignoresKeepTime*/ = false, bool /*removeAll*/ = false) override { return false; }
    void Destroy(bool removeAll = false) override { DecodingLoadParam::Destroy(removeAll); }

protected:
    /// Assets that were already found in the bundle, by name.
    template <class T>
    using AssetsByName = std::unordered_map<std::string, engine::Handle<T>>;
    template <class T>
    engine::Handle<T> find(AssetsByName<T>& foundAssets, const std::string& name) const;

private:
    AssetsByName<engine::Material> mats;
};

}  // namespace client
