#pragma once

#include "client/resource/holders/DecodingLoadParam.h"
#include "engine/assets/Asset.h"

#include <optional>
#include <string>
#include <vector>

namespace client {

/// A loaded bundle that is opened when its assets are first requested.
class LazyBundleLoadParam : public DecodingLoadParam {
public:
    /// All assets, in the order of the bundle.
    const std::vector<engine::Handle<engine::Asset>>& objects();

    bool checkRes() override { return static_cast<bool>(_ab); }
    void initByBytes(std::string bytes) override;
    void Destroy(bool removeAll = false) override;

protected:
    LazyBundleLoadParam() : DecodingLoadParam(CopyToLocalFolder::ifEncrypted) {}

    void decode(std::string bytes) override { _bytes = std::move(bytes); }

    /// The first asset, which is the one for which the bundle was built. Null if it isn't a T.
    template <class T>
    engine::Handle<T> firstAsset() {
        return objects().empty() ? nullptr : dynamic_cast<T*>(objects()[0].get());
    }

    std::optional<std::string> _bytes;  // the file's content, until the bundle is opened
    engine::Handle<engine::Bundle> _ab;

private:
    void open();

    std::optional<std::vector<engine::Handle<engine::Asset>>> _objects;
};

}  // namespace client
