#include "engine/animation/AnimationClip.h"

#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <glm/geometric.hpp>

#include <cmath>
#include <utility>

namespace engine {
namespace {

/// Reads the value of a key. The second argument only selects the type.
float readKeyframeValue(const ContentValue& content, float) {
    if (content.json().isBoolean()) return content.json().toBoolean() ? 1 : 0;
    float value = 0;
    readContent(content, value);
    return value;
}
Vector3 readKeyframeValue(const ContentValue& content, const Vector3&) {
    Vector3 value;
    readContent(content, value);
    return value;
}
Vector4 readKeyframeValue(const ContentValue& content, const Vector4&) {
    Rotation value;
    readContent(content, value);
    value = value.normalized();
    return {value.x, value.y, value.z, value.w};
}

/// A quaternion and its negative are the same rotation. Returns the one that is nearer to `other`. All other
/// kinds of values are returned as they are.
template <class T>
T towards(const T&, const T& value) {
    return value;
}
Vector4 towards(const Vector4& other, const Vector4& value) {
    return glm::dot(other, value) < 0 ? -value : value;
}

/// The curve is flat at a key where the value changes its direction. Otherwise it would go beyond the value
/// of the key, and a foot would swing through the ground.
float calculateTangent(float before, float here, float after, float seconds) {
    return (here - before) * (after - here) <= 0 ? 0 : (after - before) / seconds;
}
template <class T>
T calculateTangent(const T& before, const T& here, const T& after, float seconds) {
    T tangent;
    for (int i = 0; i < T::length(); ++i)
        tangent[i] = calculateTangent(before[i], here[i], after[i], seconds);
    return tangent;
}

float difference(float one, float other) {
    return std::abs(one - other);
}
template <class T>
float difference(const T& one, const T& other) {
    return glm::length(one - other);
}

template <class T>
void smooth(std::vector<typename Track<T>::Key>& keys, float length) {
    const std::size_t count = keys.size();
    if (count < 2) return;
    // If the first and the last key have the same value, the curve is also smooth where a loop starts again.
    const T start = towards(keys.back().value, keys.front().value);
    const bool isCyclic = count > 2 && keys.front().time <= 0 && keys.back().time >= length &&
                          difference(start, keys.back().value) < 0.0001f;
    for (std::size_t i = 0; i < count; ++i) {
        const bool isFirst = i == 0, isLast = i == count - 1;
        if ((isFirst || isLast) && !isCyclic) continue;
        const auto& before = isFirst ? keys[count - 2] : keys[i - 1];
        const auto& after = isLast ? keys[1] : keys[i + 1];
        const float seconds = after.time - before.time + (isFirst || isLast ? length : 0);
        if (!(seconds > 0)) continue;
        const T& here = keys[i].value;
        keys[i].tangent =
            calculateTangent(towards(here, before.value), here, towards(here, after.value), seconds);
    }
}

/// Several keys may have the same time: there the value jumps.
template <class T>
Track<T> readTrack(const ContentValue& content, float length) {
    Track<T> track;
    track.keys.reserve(content.size());
    for (std::size_t i = 0; i < content.size(); ++i) {
        const ContentValue entry = content.at(i);
        float time = 0;
        readContent(entry.at(0), time);
        T value = readKeyframeValue(entry.at(1), T{});
        if (!std::isfinite(time) || !(difference(value, T{}) < 1e9f))
            throw FormatError("the time or value of a key is too large");
        if (!track.keys.empty()) value = towards(track.keys.back().value, value);
        track.keys.push_back({time, value, T{}});
    }
    std::ranges::stable_sort(track.keys, {}, &Track<T>::Key::time);
    smooth<T>(track.keys, length);
    return track;
}

}  // namespace

AnimationClip::AnimationClip(std::string name, float length, std::vector<Part> parts,
                             std::vector<Event> events)
    : Asset(std::move(name)),
      length(std::isfinite(length) ? std::max(length, 0.001f) : 1),
      parts(std::move(parts)),
      events([&] {
          std::ranges::stable_sort(events, {}, &Event::time);
          return std::move(events);
      }()) {}

void AnimationClip::listEvents(float from, float to, std::vector<std::string>& functions) const {
    for (const Event& event : events)
        if (event.time >= from && (event.time < to || to >= length)) functions.push_back(event.function);
}

std::unique_ptr<Asset> AnimationClip::read(AssetKind::Source source) {
    const Json json = Json::read(source.bytes);
    const ContentValue content(json, source.references);
    float length = 0;
    readContent(content.with(json["length"]), length);
    if (!(length > 0 && length < 36'000)) throw FormatError("it has no length");

    std::vector<Part> parts;
    for (const auto& [path, tracks] : json["objects"].members()) {
        Part part;
        part.path = path;
        for (const auto& [name, keys] : tracks.members()) {
            // If a track has a mistake, only this track is left out.
            try {
                const ContentValue list = content.with(keys);
                if (name == "position")
                    part.position = readTrack<Vector3>(list, length);
                else if (name == "rotation")
                    part.rotation = readTrack<Vector4>(list, length);
                else if (name == "scale")
                    part.scale = readTrack<Vector3>(list, length);
                else if (name == "fieldOfView")
                    part.fieldOfView = readTrack<float>(list, length);
                else if (name == "shown")
                    part.shown = readTrack<float>(list, length);
                else
                    log::warn("animation '{}': an object has no \"{}\"", source.name, name);
            } catch (const Error& error) {
                log::error("animation '{}': {} of '{}': {}", source.name, name, path, error.what());
            }
        }
        parts.push_back(std::move(part));
    }
    std::vector<Event> events;
    for (const Json& event : json["events"].list())
        events.push_back({std::clamp(event[0].toFloat(), 0.0f, length), event[1].toText()});
    // The clip gets the name of its file, without folder and extension. Code plays it by this name.
    std::string name = source.name.substr(source.name.rfind('/') + 1);
    name.resize(std::min(name.find('.'), name.size()));
    return std::make_unique<AnimationClip>(std::move(name), length, std::move(parts), std::move(events));
}

}  // namespace engine
