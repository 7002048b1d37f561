#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/ContentValue.h"

#include <string>
#include <string_view>

namespace engine {

/// Replaces a bundle in tests: makes assets from JSON and finds them by name.
class TestAssets : public ReferenceResolver {
public:
    Tracked* find(std::string_view name, Filter filter) const override {
        for (const Handle<Asset>& asset : Asset::all())
            if (asset->name() == name && filter(*asset)) return asset.get();
        return nullptr;
    }
    template <class T>
    T& add(const std::string& name, const std::string& json) const {
        return static_cast<T&>(Asset::giveToEngine(T::read({name, json, *this})));
    }
};

}  // namespace engine
