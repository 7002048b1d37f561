#include "engine/assets/ReadAhead.h"

#include "engine/app/Clock.h"
#include "engine/core/Background.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

namespace engine {
namespace {

/// The time that the main thread may spend on one ReadAhead in each frame.
constexpr double maxSecondsPerFrame = 0.004;

/// True for the members of a content file whose texts are never names of assets.
bool neverNamesAsset(std::string_view member) {
    return member == "name" || member == "class" || member == "tag" || member == "layer";
}

void collectPossibleAssetNames(const Json& content, std::unordered_set<std::string>& texts) {
    if (content.isText()) texts.insert(content.toText());
    for (const Json& entry : content.list()) collectPossibleAssetNames(entry, texts);
    for (const auto& [name, value] : content.members())
        if (!neverNamesAsset(name)) collectPossibleAssetNames(value, texts);
}

/// Returns true when the asset is ready. An asset that fails counts as ready, or the loading would never end.
bool prepareForDrawing(Asset& asset) {
    bool ready = true;
    runGuarded("asset '" + asset.name() + "'", [&] { ready = asset.prepare(); });
    return ready;
}

}  // namespace

std::vector<std::string> ReadAhead::possibleAssetNamesIn(const Json& content) {
    std::unordered_set<std::string> texts;
    collectPossibleAssetNames(content, texts);
    return {texts.begin(), texts.end()};
}

std::shared_ptr<ReadAhead> ReadAhead::loadAll(Bundle& bundle) {
    auto readAhead = make<ReadAhead>();
    for (std::size_t i = 0; i < bundle.names().size(); ++i) readAhead->requestAsset(bundle, i);
    mainThread::post([readAhead] { readAhead->continueLoading(); });
    return readAhead;
}

std::shared_ptr<ReadAhead> ReadAhead::loadNamed(Bundle& bundle, const std::vector<std::string>& texts) {
    auto readAhead = make<ReadAhead>();
    readAhead->requestByName(bundle, texts);
    mainThread::post([readAhead] { readAhead->continueLoading(); });
    return readAhead;
}

float ReadAhead::progress() const {
    if (done || requestedAssets.empty()) return done ? 1 : 0;
    // Each asset takes three steps: it is unpacked, read and prepared.
    const std::size_t remainingSteps = 3 * unpackingCount + 2 * unreadAssets.size() + unpreparedAssets.size();
    return 1 - static_cast<float>(remainingSteps) / static_cast<float>(3 * requestedAssets.size());
}

void ReadAhead::requestByName(Bundle& bundle, const std::vector<std::string>& texts,
                              std::size_t referringIndex) {
    for (const std::string& text : texts) {
        // Looks in this bundle first, then in the oldest one that has the asset, like
        // Bundle::AssetResolver::find().
        Bundle* owner = &bundle;
        const auto isOtherAsset = [referringIndex](std::size_t index) { return index != referringIndex; };
        if (std::ranges::none_of(owner->indicesOf(text), isOtherAsset))
            for (const Handle<Bundle>& other : Bundle::allOpenBundles())
                if (other && !other->indicesOf(text).empty()) {
                    owner = other.get();
                    break;
                }
        for (const std::size_t index : owner->indicesOf(text)) requestAsset(*owner, index);
    }
}

void ReadAhead::requestAsset(Bundle& bundle, std::size_t index) {
    if (bundle.isReadOrDamaged(index) || !requestedAssets.emplace(&bundle, index).second) return;
    ++unpackingCount;
    background::run([self = std::static_pointer_cast<ReadAhead>(shared_from_this()),
                     location = AssetLocation{bundle, index}, unpack = bundle.unpacker(index)] {
        const auto unpacked = std::make_shared<Bundle::UnpackedAsset>();
        try {
            *unpacked = unpack();
        } catch (...) {
            // The main thread reads the asset again, and logs what is wrong.
        }
        mainThread::post([self, location, unpacked] { self->onUnpacked(location, std::move(*unpacked)); });
    });
}

void ReadAhead::onUnpacked(const AssetLocation& location, Bundle::UnpackedAsset unpacked) {
    --unpackingCount;
    if (!location.bundle) return;
    if (unpacked.asset) location.bundle->storeAsset(location.index, std::move(unpacked.asset));
    unreadAssets.push_back(location);
    requestByName(*location.bundle, unpacked.possibleAssetNames, location.index);
}

void ReadAhead::continueLoading() {
    const Clock& clock = Clock::getInstance();
    const double deadline = clock.realSeconds() + maxSecondsPerFrame;
    // Starts only when all assets are unpacked. Otherwise load() would unpack the rest here, on the main
    // thread.
    while (unpackingCount == 0 && !unreadAssets.empty() && clock.realSeconds() <= deadline) {
        const AssetLocation location = unreadAssets.back();
        unreadAssets.pop_back();
        if (location.bundle) unpreparedAssets.emplace_back(location.bundle->load(location.index));
    }
    if (unpackingCount == 0 && unreadAssets.empty())
        std::erase_if(unpreparedAssets, [&](const Handle<Asset>& asset) {
            return !asset || (clock.realSeconds() <= deadline && prepareForDrawing(*asset));
        });
    done = unpackingCount == 0 && unreadAssets.empty() && unpreparedAssets.empty();
    if (!done)
        mainThread::post(
            [self = std::static_pointer_cast<ReadAhead>(shared_from_this())] { self->continueLoading(); });
}

}  // namespace engine
