#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/ContentValue.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Bundle;

/// How the assets of one kind are read. The folder that owns a kind adds it before the first bundle is
/// opened:
///
///     AssetKind::add({.name = "audioClip", .endings = ".ogg", .read = &AudioClip::read});
struct AssetKind {
    struct Source {
        const std::string& name;
        std::string bytes;
        const ContentReferences& references;  ///< the other assets of the bundle and of those that are open
        Bundle* bundle = nullptr;             ///< to which it belongs; null on other threads
    };

    std::string_view name;
    /// The endings of the files that the bundle tool takes for this kind, separated by blanks.
    std::string_view endings;
    /// What it throws is logged, and the bundle goes on without the asset.
    std::unique_ptr<Asset> (*read)(Source source) = nullptr;
    /// Any thread may read it, because that touches neither references nor anything else of the main thread.
    bool onAnyThread = false;

    static void add(const AssetKind& kind);
    /// Null when nobody added it.
    static const AssetKind* named(std::string_view name);
    /// By the longest ending that fits. Null also for a "walk.animation.json" when nobody added that kind.
    static const AssetKind* ofFile(std::string_view fileName);
};

}  // namespace engine
