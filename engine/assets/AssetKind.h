#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/ContentValue.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Bundle;

/// How the assets of one kind, like textures, are read. Each kind must be added before the first bundle is
/// opened:
///
///     AssetKind::add({.name = "audioClip", .fileExtensions = ".ogg", .read = &AudioClip::read});
struct AssetKind {
    struct Source {
        const std::string& name;
        std::string bytes;
        const ReferenceResolver& references;  ///< finds other assets, in this bundle and in all open ones
        Bundle* bundle = nullptr;             ///< the asset's bundle; only set on the main thread
    };

    std::string_view name;
    /// The file extensions of this kind, separated by blanks. The bundle tool recognises the kind by them.
    std::string_view fileExtensions;
    /// Makes the asset from its bytes. If that throws, the error is logged, and the bundle works without the
    /// asset.
    std::unique_ptr<Asset> (*read)(Source source) = nullptr;
    /// If true, any thread may call read(), because it uses neither the references nor anything else that
    /// belongs to the main thread.
    bool canReadOnAnyThread = false;

    static void add(const AssetKind& kind);
    /// Finds a kind by its name. Null if nobody has added it.
    static const AssetKind* findByName(std::string_view name);
    /// Finds the kind of a file by the longest extension that fits. Returns null if the kind is unknown.
    static const AssetKind* findByFileName(std::string_view fileName);
};

}  // namespace engine
