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

/// The time that the main thread may spend on loading in each frame.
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
    guarded("asset '" + asset.name() + "'", [&] { ready = asset.prepare(); });
    return ready;
}

}  // namespace

std::vector<std::string> ReadAhead::possibleAssetNamesIn(const Json& content) {
    std::unordered_set<std::string> texts;
    collectPossibleAssetNames(content, texts);
    return {texts.begin(), texts.end()};
}

std::shared_ptr<ReadAhead> ReadAhead::all(Bundle& bundle) {
    auto reading = make<ReadAhead>();
    for (std::size_t i = 0; i < bundle.names().size(); ++i) reading->want(bundle, i);
    mainThread::post([reading] { reading->continueLoading(); });
    return reading;
}

std::shared_ptr<ReadAhead> ReadAhead::named(Bundle& bundle, const std::vector<std::string>& texts) {
    auto reading = make<ReadAhead>();
    reading->requestByName(bundle, texts);
    mainThread::post([reading] { reading->continueLoading(); });
    return reading;
}

float ReadAhead::progress() const {
    if (done || wanted.empty()) return done ? 1 : 0;
    // Each asset takes three steps: it is unpacked, read and prepared.
    const std::size_t left = 3 * unpacking + 2 * unread.size() + unpreparedAssets.size();
    return 1 - static_cast<float>(left) / static_cast<float>(3 * wanted.size());
}

void ReadAhead::requestByName(Bundle& bundle, const std::vector<std::string>& texts, std::size_t reader) {
    for (const std::string& text : texts) {
        // Looks in this bundle first, then in the oldest one that has the asset, like
        // Bundle::AssetResolver::find().
        Bundle* owner = &bundle;
        const auto isOtherAsset = [reader](std::size_t place) { return place != reader; };
        if (std::ranges::none_of(owner->places(text), isOtherAsset))
            for (const Handle<Bundle>& other : Bundle::allOpenBundles())
                if (other && !other->places(text).empty()) {
                    owner = other.get();
                    break;
                }
        for (const std::size_t number : owner->places(text)) want(*owner, number);
    }
}

void ReadAhead::want(Bundle& bundle, std::size_t number) {
    if (bundle.isReadOrDamaged(number) || !wanted.emplace(&bundle, number).second) return;
    ++unpacking;
    background::run([self = std::static_pointer_cast<ReadAhead>(shared_from_this()),
                     place = Place{bundle, number}, unpack = bundle.unpacker(number)] {
        const auto unpacked = std::make_shared<Bundle::UnpackedAsset>();
        try {
            *unpacked = unpack();
        } catch (...) {
            // The main thread reads the asset again, and logs what is wrong.
        }
        mainThread::post([self, place, unpacked] { self->take(place, std::move(*unpacked)); });
    });
}

void ReadAhead::take(const Place& place, Bundle::UnpackedAsset unpacked) {
    --unpacking;
    if (!place.bundle) return;
    if (unpacked.asset) place.bundle->keep(place.number, std::move(unpacked.asset));
    unread.push_back(place);
    requestByName(*place.bundle, unpacked.names, place.number);
}

void ReadAhead::continueLoading() {
    const Clock& clock = Clock::getInstance();
    const double end = clock.realSeconds() + maxSecondsPerFrame;
    // Starts only when all assets are unpacked. Otherwise load() would unpack the rest here, on the main
    // thread.
    while (unpacking == 0 && !unread.empty() && clock.realSeconds() <= end) {
        const Place place = unread.back();
        unread.pop_back();
        if (place.bundle) unpreparedAssets.emplace_back(place.bundle->load(place.number));
    }
    if (unpacking == 0 && unread.empty())
        std::erase_if(unpreparedAssets, [&](const Handle<Asset>& asset) {
            return !asset || (clock.realSeconds() <= end && prepareForDrawing(*asset));
        });
    done = unpacking == 0 && unread.empty() && unpreparedAssets.empty();
    if (!done)
        mainThread::post(
            [self = std::static_pointer_cast<ReadAhead>(shared_from_this())] { self->continueLoading(); });
}

}  // namespace engine
