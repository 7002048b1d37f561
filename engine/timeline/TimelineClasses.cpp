#include "engine/timeline/TimelineClasses.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Class.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/TimelinePlayer.h"

namespace engine {

void registerTimelineClasses() {
    AssetKind::add({.name = "timeline", .fileExtensions = ".timeline.json", .read = &Timeline::read});
    AssetKind::add({.name = "timelineSignals",
                    .fileExtensions = ".signals.json",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<TimelineSignals>(source.name);
                    },
                    .canReadOnAnyThread = true});

    describe<AnimationClipAsset>("AnimationClipAsset").field<&AnimationClipAsset::animation>("clip");
    describe<AudioClipAsset>("AudioClipAsset").field<&AudioClipAsset::sound>("clip");
    describe<TimelinePlayer::Binding>("TimelineBinding")
        .field<&TimelinePlayer::Binding::trackName>("track")
        .field<&TimelinePlayer::Binding::object>("object");
    describe<TimelinePlayer, Component>("TimelinePlayer")
        .property<Handle<Timeline>, &TimelinePlayer::timeline, &TimelinePlayer::timeline>("timeline")
        .field<&TimelinePlayer::playsOnAwake>("playsOnAwake")
        .field<&TimelinePlayer::holdsEnd>("holdsEnd")
        .field<&TimelinePlayer::bindings>("bindings");
}

}  // namespace engine
