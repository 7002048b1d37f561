#include "engine/render/volume/Volume.h"

#include <algorithm>

namespace engine {
namespace {

std::vector<Handle<Volume>>& liveVolumes() {
    static std::vector<Handle<Volume>>& instance = *new std::vector<Handle<Volume>>;
    return instance;
}
std::uint64_t createdVolumeCount = 0;

}  // namespace

Volume::Volume() : creationNumber(++createdVolumeCount) {}

const std::vector<Handle<Volume>>& Volume::all() {
    return liveVolumes();
}

void Volume::onEnabled() {
    const auto isOlder = [this](const Handle<Volume>& other) {
        return !other || other->creationNumber < creationNumber;
    };
    liveVolumes().insert(std::ranges::find_if_not(liveVolumes(), isOlder), this);
}

void Volume::onDisabled() {
    std::erase(liveVolumes(), Handle<Volume>(this));
}

}  // namespace engine
