#pragma once

#include "engine/assets/Bundle.h"
#include "engine/core/Shared.h"

#include <cstddef>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace engine {

/// Reads assets, and all that they name, before somebody needs them. Unpacking and decoding happen on other
/// threads; what only the main thread can do takes a few milliseconds of each frame. Inside this folder only.
class ReadAhead final : public Progress, public Shared {
public:
    static std::shared_ptr<ReadAhead> all(Bundle& bundle);
    /// Reads the assets that these texts mean in content of the bundle. Texts that name no asset are skipped.
    static std::shared_ptr<ReadAhead> named(Bundle& bundle, const std::vector<std::string>& texts);

    /// Each text in a piece of content that may name an asset, once. For any thread.
    static std::vector<std::string> textsIn(const Json& content);

    /// How much is done, 0 to 1.
    float portion() const;

private:
    struct Place {
        Handle<Bundle> bundle;
        std::size_t number;
    };

    void want(Bundle& bundle, std::size_t number);
    /// `reader` is the asset that contains the texts, and which they never mean: a material "wall" that names
    /// "wall" means a texture, which may lie in another bundle.
    void wantNamed(Bundle& bundle, const std::vector<std::string>& texts,
                   std::size_t reader = ~std::size_t{0});
    void take(const Place& place, Bundle::Unpacked unpacked);
    void goOn();

    std::set<std::pair<const Bundle*, std::size_t>> wanted;
    std::size_t unpacking = 0;  ///< on other threads
    std::vector<Place> unread;  ///< taken from the back, where those lie that others name
    std::vector<Handle<Asset>> unprepared;
};

}  // namespace engine
