#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/ContentValue.h"
#include "engine/core/Text.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Json;

/// A task in the background. A routine can wait for it with co_await.
class AsyncOperation {
public:
    virtual ~AsyncOperation() = default;
    bool isDone() const { return done; }

protected:
    bool done = false;
};

/// A zip archive of assets. Its "bundle.json" lists them in order, and the first one is the asset for which
/// the bundle was built:
///
///     {"assets": [{"name": "ui/bag.png", "kind": "texture", "file": "bag.png"}, ...]}
///
/// An asset is read when it is requested for the first time, and again if it was destroyed meanwhile. The
/// bundle stays open until unload(). Main thread only.
class Bundle : public Tracked {
public:
    ~Bundle() override;

    /// If the bytes are damaged or incomplete, or their CRC-32 isn't `checksum`, the reason is logged and the
    /// returned handle is empty. A checksum of 0 or 0xFFFFFFFF isn't compared.
    static Handle<Bundle> open(std::string bytes, std::uint32_t checksum = 0);
    static Handle<Bundle> openFile(const std::string& path);

    class OpeningTask : public AsyncOperation {
    public:
        Handle<Bundle> bundle;  ///< set when isDone() is true; empty if the bytes are no bundle
    };
    static std::shared_ptr<const OpeningTask> openInBackground(std::string bytes);

    /// The names of all assets, in the order of "bundle.json".
    const std::vector<std::string>& names() const { return assetNames; }

    /// All assets, in the order of "bundle.json". Those that can't be read are left out.
    std::vector<Handle<Asset>> all();
    std::vector<Handle<Asset>> allOfKind(std::string_view kind);
    /// Reads all assets, and those in other bundles to which they refer, without delaying frames. After that,
    /// all() takes hardly any time, and neither does drawing the assets for the first time.
    std::shared_ptr<const AsyncOperation> loadAllInBackground();
    /// Like loadAllInBackground(), but for a single asset. `name` is looked up like a reference: first in
    /// this bundle, then in the other open ones.
    std::shared_ptr<const AsyncOperation> loadInBackground(const std::string& name);

    /// Finds an asset by its name in "bundle.json", or by that name without folder and ending. Upper and
    /// lower case don't matter. Returns the first match that has this class.
    template <class T>
    Handle<T> find(std::string_view name) {
        Handle<T> found;
        search(name, [&found](Asset& asset) { return static_cast<bool>(found = dynamic_cast<T*>(&asset)); });
        return found;
    }
    Handle<Asset> find(std::string_view name) { return find<Asset>(name); }

    /// Destroys the bundle and all assets that were loaded from it. Copies of its templates stay in their
    /// scenes.
    void unload();

    /// Returns an open bundle that contains a scene with this name, or null.
    static Bundle* findByScene(std::string_view name);
    std::optional<std::string> sceneContent(std::string_view name) const;
    const ReferenceResolver& references() const;

    /// All open bundles, the oldest first.
    static const std::vector<Handle<Bundle>>& allOpenBundles();
    /// The number of bundles that were opened since the start of the process, closed ones included.
    static std::uint64_t totalOpened();

private:
    friend class ReadAhead;
    class Archive;
    struct Entry;
    class AssetResolver;

    explicit Bundle(std::shared_ptr<Archive> newArchive);
    static std::shared_ptr<Archive> openArchive(std::string bytes, std::uint32_t checksum);
    static Handle<Bundle> addToOpenBundles(std::unique_ptr<Bundle> bundle);

    template <class Predicate>
    void search(std::string_view name, Predicate filter) {
        for (const std::size_t index : indicesOf(name))
            if (Asset* asset = load(index); asset && filter(*asset)) return;
    }
    /// The indices in `entries` of all assets with this name, in the order in which a search tries them.
    const std::vector<std::size_t>& indicesOf(std::string_view name) const;
    Asset* load(std::size_t index);

    // These are for the class ReadAhead.
    struct UnpackedAsset {
        std::unique_ptr<Asset> asset;  ///< null if only load() can read it, on the main thread
        std::vector<std::string>
            possibleAssetNames;  ///< texts in the asset, which may be names of other assets
    };
    bool isReadOrDamaged(std::size_t index) const;
    /// Returns a function that unpacks the asset, and also decodes it if that doesn't need the main thread.
    /// Any thread may call the function, even after the bundle was destroyed.
    std::function<UnpackedAsset()> unpacker(std::size_t index) const;
    void storeAsset(std::size_t index, std::unique_ptr<Asset> asset);

    std::shared_ptr<Archive> archive;
    std::vector<Entry> entries;
    std::vector<std::string> assetNames;
    /// Maps the full and the short name of each asset to its index in `entries`.
    text::MapIgnoringCase<std::vector<std::size_t>> indicesByName;
    std::unique_ptr<AssetResolver> ownReferences;
    /// the loads that loadInBackground() has begun, by the name of the asset
    std::map<std::string, std::weak_ptr<const AsyncOperation>> runningLoads;
};

/// An asset that lists which other bundles each bundle needs.
class Manifest : public Asset {
public:
    Manifest(std::string name, const Json& content);

    /// The names of all bundles, in the order of the manifest's file.
    std::vector<std::string> bundles() const;
    /// All bundles that this one needs, directly or because another one needs them. Each is listed once.
    std::vector<std::string> dependencies(std::string_view bundle) const;

private:
    std::vector<std::pair<std::string, std::vector<std::string>>> directDependencies;
};

/// Reads a text file that is delivered with the application, by its name without ".txt". Empty if there is
/// none. The file is in the folder "Resources" of the application's data, which on Android is a zip package.
std::optional<std::string> readTextResource(std::string_view name);

/// Adds the kinds of assets that engine/assets itself can read: template, scene, texture, text, manifest.
void addBasicAssetKinds();

}  // namespace engine
