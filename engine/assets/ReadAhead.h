#pragma once

#include "engine/assets/Bundle.h"
#include "engine/core/Shared.h"

#include <cstddef>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace engine {

/// Loads assets, and all assets to which they refer, before they are needed. Unpacking and decoding happen on
/// other threads. The work that only the main thread can do takes a few milliseconds of each frame. Include
/// this header only from engine/assets.
class ReadAhead final : public AsyncOperation, public Shared {
public:
    static std::shared_ptr<ReadAhead> loadAll(Bundle& bundle);
    /// Loads the assets whose names are among these texts.
    static std::shared_ptr<ReadAhead> loadNamed(Bundle& bundle, const std::vector<std::string>& texts);

    /// Returns all texts in the content that may be names of assets, each one once. Any thread may call this.
    static std::vector<std::string> possibleAssetNamesIn(const Json& content);

    /// How much is loaded, from 0 to 1.
    float progress() const;

private:
    struct AssetLocation {
        Handle<Bundle> bundle;
        std::size_t index;
    };

    /// Requests an asset, unless it is loaded or requested already.
    void requestAsset(Bundle& bundle, std::size_t index);
    /// Requests the assets whose names are among these texts. If the texts come from an asset,
    /// `referringIndex` is the number of that asset. An asset never refers to itself: the text "wall" in a
    /// material "wall" is the name of a texture, which may be in another bundle.
    void requestByName(Bundle& bundle, const std::vector<std::string>& texts,
                       std::size_t referringIndex = ~std::size_t{0});
    /// Called on the main thread after another thread has unpacked an asset.
    void onUnpacked(const AssetLocation& location, Bundle::UnpackedAsset unpacked);
    void continueLoading();

    std::set<std::pair<const Bundle*, std::size_t>> requestedAssets;
    std::size_t unpackingCount = 0;  ///< how many assets other threads are unpacking
    std::vector<AssetLocation>
        unreadAssets;  ///< the last asset is read first, because earlier ones may refer to it
    std::vector<Handle<Asset>> unpreparedAssets;
};

}  // namespace engine
