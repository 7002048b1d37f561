#pragma once

#include "client/resource/holders/BundleLoadParam.h"

#include <string>
#include <unordered_map>

namespace engine {
class Material;
}

namespace client {

/// A bundle of materials that many objects share. Once loaded it stays: the loader never frees it, and
/// Destroy() leaves the assets to those who use them.
class MaterialLoadParam : public BundleLoadParam {
public:
    MaterialLoadParam() : BundleLoadParam(LocalCopy::ofEnciphered) {}

    /// None when there is no such material.
    engine::Handle<engine::Material> getMaterial(const std::string& name);

    bool checkDispose(bool /*checkNoUse*/ = false, bool /*removeAll*/ = false) override { return false; }
    void Destroy(bool removeAll = false) override { DecodingLoadParam::Destroy(removeAll); }

protected:
    /// Each is looked up in the bundle once.
    template <class T>
    using AssetsByName = std::unordered_map<std::string, engine::Handle<T>>;
    template <class T>
    engine::Handle<T> find(AssetsByName<T>& known, const std::string& name) const;

private:
    AssetsByName<engine::Material> mats;
};

}  // namespace client
