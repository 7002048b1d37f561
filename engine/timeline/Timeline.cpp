#include "engine/timeline/Timeline.h"

#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

constexpr double maxTimelineSeconds = 36'000;

TimelineTrack::Kind trackKindNamed(const std::string& name) {
    if (name.empty()) return TimelineTrack::Kind::custom;
    if (name == "animation") return TimelineTrack::Kind::animation;
    if (name == "shown") return TimelineTrack::Kind::visibility;
    if (name == "audio") return TimelineTrack::Kind::audio;
    throw ArgumentError("there is no kind \"{}\"", name);
}

std::unique_ptr<ClipAsset> makeClipAsset(TimelineTrack::Kind kind, const std::string& className) {
    switch (kind) {
        case TimelineTrack::Kind::animation: return std::make_unique<AnimationClipAsset>();
        case TimelineTrack::Kind::visibility: return std::make_unique<ClipAsset>();
        case TimelineTrack::Kind::audio: return std::make_unique<AudioClipAsset>();
        case TimelineTrack::Kind::custom: break;
    }
    const Class* const clipClass = Class::findByName(className);
    std::unique_ptr<Tracked> object = clipClass ? clipClass->make() : nullptr;
    auto* const clip = dynamic_cast<CustomClip*>(object.get());
    if (!clip) throw ArgumentError("there is no clip \"{}\"", className);
    object.release();
    return std::unique_ptr<ClipAsset>(clip);
}

double lengthOf(const ClipAsset& asset) {
    if (const auto* animationClip = dynamic_cast<const AnimationClipAsset*>(&asset))
        return animationClip->animation ? animationClip->animation->length : 0;
    if (const auto* audioClip = dynamic_cast<const AudioClipAsset*>(&asset))
        return audioClip->sound ? audioClip->sound->length() : 0;
    return 0;
}

TimelineTrack::Clip readClip(const ContentValue& content, TimelineTrack::Kind kind, double previousEnd) {
    const Json& json = content.json();
    TimelineTrack::Clip clip{.name = json["name"].toText(),
                             .unroundedStart = json["start"].toDouble(previousEnd),
                             .duration = 0,
                             .asset = makeClipAsset(kind, json["class"].toText())};
    Class::of(*clip.asset)
        .read(dynamic_cast<void*>(clip.asset.get()), content, {"name", "start", "duration", "class"});
    clip.duration = json["duration"].toDouble(lengthOf(*clip.asset));
    if (!(clip.unroundedStart >= 0 && clip.end() > clip.start() && clip.end() < maxTimelineSeconds))
        throw ArgumentError("a clip can't start at {} s and last {} s", clip.unroundedStart, clip.duration);
    return clip;
}

std::unique_ptr<TimelineTrack> readTrack(const ContentValue& content, const std::string& logName) {
    auto track = std::make_unique<TimelineTrack>(trackKindNamed(content.json()["kind"].toText()));
    double previousEnd = 0;
    for (const Json& clip : content.json()["clips"].list()) {
        try {
            track->clips.push_back(readClip(content.withJson(clip), track->kind, previousEnd));
            previousEnd = track->clips.back().unroundedStart + track->clips.back().duration;
        } catch (const Error& error) {
            log::error("{}, clip '{}': {}", logName, clip["name"].toText(), error.what());
        }
    }
    return track;
}

}  // namespace

void Timeline::add(std::string trackName, std::unique_ptr<TimelineTrack> track) {
    outputs.push_back({std::move(trackName), *track});
    tracks.push_back(std::move(track));
}

double Timeline::duration() const {
    double end = 0;
    for (const auto& track : tracks)
        for (const TimelineTrack::Clip& clip : track->clips) end = std::max(end, clip.end());
    return end;
}

std::unique_ptr<Asset> Timeline::read(AssetKind::Source source) {
    const Json json = Json::read(source.bytes);
    const ContentValue content(json, source.references);
    if (!json["tracks"].isList()) throw FormatError("it lists no tracks");

    auto timeline = std::make_unique<Timeline>(source.name);
    for (const Json& entry : json["tracks"].list()) {
        const std::string trackName = entry["name"].toText();
        const std::string logName = fmt::format("timeline '{}', track '{}'", source.name, trackName);
        try {
            if (entry.has("source"))
                timeline->outputs.push_back(
                    {trackName,
                     content.withJson(entry["source"]).referencedObject([](Tracked&) { return true; })});
            else
                timeline->add(trackName, readTrack(content.withJson(entry), logName));
        } catch (const Error& error) {
            log::error("{}: {}", logName, error.what());
        }
    }
    return timeline;
}

}  // namespace engine
