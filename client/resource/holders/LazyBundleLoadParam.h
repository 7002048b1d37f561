#pragma once

#include "client/resource/holders/DecodingLoadParam.h"
#include "engine/assets/Asset.h"

#include <optional>
#include <string>
#include <vector>

namespace client {

/// A bundle that is opened when somebody first asks for its assets.
class LazyBundleLoadParam : public DecodingLoadParam {
public:
    /// All assets, in the order of the bundle.
    const std::vector<engine::Handle<engine::Asset>>& objects();

    bool checkRes() override { return static_cast<bool>(_ab); }
    void initByBytes(std::string bytes) override;
    void Destroy(bool removeAll = false) override;

protected:
    LazyBundleLoadParam() : DecodingLoadParam(LocalCopy::ofEnciphered) {}

    void decode(std::string bytes) override { _bytes = std::move(bytes); }

    /// The first asset, for which the bundle was built, if it is a T.
    template <class T>
    engine::Handle<T> first() {
        return objects().empty() ? nullptr : dynamic_cast<T*>(objects()[0].get());
    }

    std::optional<std::string> _bytes;  // until the bundle is open
    engine::Handle<engine::Bundle> _ab;

private:
    void open();

    std::optional<std::vector<engine::Handle<engine::Asset>>> _objects;
};

}  // namespace client
