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

/// Something that goes on in the background and can be waited for.
class Progress {
public:
    virtual ~Progress() = default;
    bool isDone() const { return done; }

protected:
    bool done = false;
};

/// A zip archive whose "bundle.json" lists its assets in order. The first is the one for which it was built:
///
///     {"assets": [{"name": "ui/bag.png", "kind": "texture", "file": "bag.png"}, ...]}
///
/// An asset is read when somebody first asks for it, and anew when it was destroyed meanwhile. The bundle is
/// open until unload(); main thread only.
class Bundle : public Tracked {
public:
    ~Bundle() override;

    /// Returns none, and logs why, if the bytes are no whole bundle or don't have this checksum (CRC-32; 0
    /// and all ones mean that there is none to check).
    static Handle<Bundle> open(std::string bytes, std::uint32_t checksum = 0);
    static Handle<Bundle> openFile(const std::string& path);

    class Opening : public Progress {
    public:
        Handle<Bundle> bundle;  ///< set when it is done; none if the bytes are no bundle
    };
    static std::shared_ptr<const Opening> openInBackground(std::string bytes);

    /// Of its assets, in the listed order.
    const std::vector<std::string>& names() const { return assetNames; }

    /// All assets in the listed order, without those that couldn't be read.
    std::vector<Handle<Asset>> all();
    std::vector<Handle<Asset>> allOf(std::string_view kind);
    /// Reads all assets, and those in other bundles to which they refer, without delaying frames. After that,
    /// all() and the first drawing of them take hardly any time.
    std::shared_ptr<const Progress> loadAllInBackground();
    /// The same for the asset that a reference with this name means, here or in another bundle.
    std::shared_ptr<const Progress> loadInBackground(const std::string& name);

    /// Finds an asset by its listed name, or by that name without folder and ending, in any letter case.
    /// Returns the first one of this class.
    template <class T>
    Handle<T> find(std::string_view name) {
        Handle<T> found;
        search(name, [&found](Asset& asset) { return static_cast<bool>(found = dynamic_cast<T*>(&asset)); });
        return found;
    }
    Handle<Asset> find(std::string_view name) { return find<Asset>(name); }

    /// Destroys it with all that was loaded from it. Instances of its templates stay.
    void unload();

    /// An open bundle that has a scene of this name, or null. sceneContent() then gives its content.
    static Bundle* findByScene(std::string_view name);
    std::optional<std::string> sceneContent(std::string_view name) const;
    const ContentReferences& references() const;

    /// Those that are open, the oldest first.
    static const std::vector<Handle<Bundle>>& allOpen();
    /// Grows with each one that is opened.
    static std::uint64_t totalOpened();

private:
    friend class ReadAhead;
    class Archive;
    struct Entry;
    class References;

    explicit Bundle(std::shared_ptr<Archive> archive);
    static std::shared_ptr<Archive> check(std::string bytes, std::uint32_t checksum);
    static Handle<Bundle> adopt(std::unique_ptr<Bundle> bundle);

    template <class Fits>
    void search(std::string_view name, Fits fits) {
        for (const std::size_t place : places(name))
            if (Asset* asset = load(place); asset && fits(*asset)) return;
    }
    /// The assets of this name, in the order in which a search goes through them.
    const std::vector<std::size_t>& places(std::string_view name) const;
    Asset* load(std::size_t place);

    // For ReadAhead.
    struct Unpacked {
        std::unique_ptr<Asset> asset;    ///< none when only load() can read it
        std::vector<std::string> names;  ///< texts in it, which may name other assets
    };
    bool isSettled(std::size_t place) const;
    /// Returns a function that does what any thread can do of the reading. It may outlive the bundle.
    std::function<Unpacked()> unpacker(std::size_t place) const;
    void keep(std::size_t place, std::unique_ptr<Asset> asset);

    std::shared_ptr<Archive> archive;
    std::vector<Entry> entries;
    std::vector<std::string> assetNames;
    text::MapIgnoringCase<std::vector<std::size_t>> placesByName;  ///< with and without folder and ending
    std::unique_ptr<References> ownReferences;
    std::map<std::string, std::weak_ptr<const Progress>> loading;  ///< in the background, by name
};

/// Which bundles a bundle needs.
class Manifest : public Asset {
public:
    Manifest(std::string name, const Json& content);

    /// In the listed order.
    std::vector<std::string> bundles() const;
    /// All that this one depends on, directly or through others, each once.
    std::vector<std::string> dependencies(std::string_view bundle) const;

private:
    std::vector<std::pair<std::string, std::vector<std::string>>> direct;
};

/// A text that came with the application, by its name; none when there is none. It lies in the folder
/// "Resources" of the application's data, which on Android is a package.
std::optional<std::string> builtInText(std::string_view name);

/// Adds the kinds that are read in this folder: template, scene, texture, text, manifest.
void addBasicAssetKinds();

}  // namespace engine
