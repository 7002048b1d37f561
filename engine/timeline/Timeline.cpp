#include "engine/timeline/Timeline.h"

#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

constexpr double longest = 36'000;

TimelineTrack::Kind trackKindNamed(const std::string& name) {
    if (name.empty()) return TimelineTrack::Kind::custom;
    if (name == "animation") return TimelineTrack::Kind::animation;
    if (name == "shown") return TimelineTrack::Kind::shown;
    if (name == "audio") return TimelineTrack::Kind::audio;
    throw ArgumentError("there is no kind \"{}\"", name);
}

std::unique_ptr<ClipAsset> makeClipAsset(TimelineTrack::Kind kind, const std::string& className) {
    switch (kind) {
        case TimelineTrack::Kind::animation: return std::make_unique<AnimationClipAsset>();
        case TimelineTrack::Kind::shown: return std::make_unique<ClipAsset>();
        case TimelineTrack::Kind::audio: return std::make_unique<AudioClipAsset>();
        case TimelineTrack::Kind::custom: break;
    }
    const Class* const named = Class::named(className);
    std::unique_ptr<Tracked> made = named ? named->make() : nullptr;
    auto* const clip = dynamic_cast<CustomClip*>(made.get());
    if (!clip) throw ArgumentError("there is no clip \"{}\"", className);
    made.release();
    return std::unique_ptr<ClipAsset>(clip);
}

double lengthOf(const ClipAsset& asset) {
    if (const auto* moving = dynamic_cast<const AnimationClipAsset*>(&asset))
        return moving->animation ? moving->animation->length : 0;
    if (const auto* audio = dynamic_cast<const AudioClipAsset*>(&asset))
        return audio->sound ? audio->sound->length() : 0;
    return 0;
}

TimelineTrack::Clip readClip(const ContentValue& content, TimelineTrack::Kind kind, double previousEnd) {
    const Json& json = content.json();
    TimelineTrack::Clip clip{.name = json["name"].toText(),
                             .from = json["start"].toDouble(previousEnd),
                             .duration = 0,
                             .asset = makeClipAsset(kind, json["class"].toText())};
    Class::of(*clip.asset)
        .read(dynamic_cast<void*>(clip.asset.get()), content, {"name", "start", "duration", "class"});
    clip.duration = json["duration"].toDouble(lengthOf(*clip.asset));
    if (!(clip.from >= 0 && clip.end() > clip.start() && clip.end() < longest))
        throw ArgumentError("a clip can't start at {} s and last {} s", clip.from, clip.duration);
    return clip;
}

std::unique_ptr<TimelineTrack> readTrack(const ContentValue& content, const std::string& name) {
    auto track = std::make_unique<TimelineTrack>(trackKindNamed(content.json()["kind"].toText()));
    double previousEnd = 0;
    for (const Json& clip : content.json()["clips"].list()) {
        try {
            track->clips.push_back(readClip(content.with(clip), track->kind, previousEnd));
            previousEnd = track->clips.back().from + track->clips.back().duration;
        } catch (const Error& error) {
            log::error("{}, clip '{}': {}", name, clip["name"].toText(), error.what());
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
        const std::string where = fmt::format("timeline '{}', track '{}'", source.name, trackName);
        try {
            if (entry.has("source"))
                timeline->outputs.push_back(
                    {trackName, content.with(entry["source"]).reference([](Tracked&) { return true; })});
            else
                timeline->add(trackName, readTrack(content.with(entry), where));
        } catch (const Error& error) {
            log::error("{}: {}", where, error.what());
        }
    }
    return timeline;
}

}  // namespace engine
