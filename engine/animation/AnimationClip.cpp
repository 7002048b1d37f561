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
T alignedWith(const T&, const T& value) {
    return value;
}
Vector4 alignedWith(const Vector4& other, const Vector4& value) {
    return glm::dot(other, value) < 0 ? -value : value;
}

/// The curve is flat at a key where the value changes its direction. Otherwise it would go beyond the value
/// of the key, and a foot would swing through the ground.
float calculateTangent(float previousValue, float value, float nextValue, float seconds) {
    return (value - previousValue) * (nextValue - value) <= 0 ? 0 : (nextValue - previousValue) / seconds;
}
template <class T>
T calculateTangent(const T& previousValue, const T& value, const T& nextValue, float seconds) {
    T tangent;
    for (int i = 0; i < T::length(); ++i)
        tangent[i] = calculateTangent(previousValue[i], value[i], nextValue[i], seconds);
    return tangent;
}

float difference(float first, float second) {
    return std::abs(first - second);
}
template <class T>
float difference(const T& first, const T& second) {
    return glm::length(first - second);
}

template <class T>
void smoothKeys(std::vector<typename Track<T>::Key>& keys, float clipLength) {
    const std::size_t count = keys.size();
    if (count < 2) return;
    // If the first and the last key have the same value, the curve is also smooth where a loop starts again.
    const T firstValue = alignedWith(keys.back().value, keys.front().value);
    const bool isCyclic = count > 2 && keys.front().time <= 0 && keys.back().time >= clipLength &&
                          difference(firstValue, keys.back().value) < 0.0001f;
    for (std::size_t i = 0; i < count; ++i) {
        const bool isFirst = i == 0, isLast = i == count - 1;
        if ((isFirst || isLast) && !isCyclic) continue;
        const auto& previousKey = isFirst ? keys[count - 2] : keys[i - 1];
        const auto& nextKey = isLast ? keys[1] : keys[i + 1];
        const float seconds = nextKey.time - previousKey.time + (isFirst || isLast ? clipLength : 0);
        if (!(seconds > 0)) continue;
        const T& value = keys[i].value;
        keys[i].tangent = calculateTangent(alignedWith(value, previousKey.value), value,
                                           alignedWith(value, nextKey.value), seconds);
    }
}

/// Several keys may have the same time: there the value jumps.
template <class T>
Track<T> readTrack(const ContentValue& content, float clipLength) {
    Track<T> track;
    track.keys.reserve(content.size());
    for (std::size_t i = 0; i < content.size(); ++i) {
        const ContentValue entry = content.at(i);
        float time = 0;
        readContent(entry.at(0), time);
        T value = readKeyframeValue(entry.at(1), T{});
        if (!std::isfinite(time) || !(difference(value, T{}) < 1e9f))
            throw FormatError("the time or value of a key is too large");
        if (!track.keys.empty()) value = alignedWith(track.keys.back().value, value);
        track.keys.push_back({time, value, T{}});
    }
    std::ranges::stable_sort(track.keys, {}, &Track<T>::Key::time);
    smoothKeys<T>(track.keys, clipLength);
    return track;
}

}  // namespace

AnimationClip::AnimationClip(std::string name, float length, std::vector<AnimatedObject> animatedObjects,
                             std::vector<Event> events)
    : Asset(std::move(name)),
      length(std::isfinite(length) ? std::max(length, 0.001f) : 1),
      animatedObjects(std::move(animatedObjects)),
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
    readContent(content.withJson(json["length"]), length);
    if (!(length > 0 && length < 36'000)) throw FormatError("it has no length");

    std::vector<AnimatedObject> animatedObjects;
    for (const auto& [path, tracks] : json["objects"].members()) {
        AnimatedObject animatedObject;
        animatedObject.path = path;
        for (const auto& [name, keys] : tracks.members()) {
            // If a track has a mistake, only this track is left out.
            try {
                const ContentValue keyList = content.withJson(keys);
                if (name == "position")
                    animatedObject.position = readTrack<Vector3>(keyList, length);
                else if (name == "rotation")
                    animatedObject.rotation = readTrack<Vector4>(keyList, length);
                else if (name == "scale")
                    animatedObject.scale = readTrack<Vector3>(keyList, length);
                else if (name == "fieldOfView")
                    animatedObject.fieldOfView = readTrack<float>(keyList, length);
                else if (name == "shown")
                    animatedObject.shown = readTrack<float>(keyList, length);
                else
                    log::warn("animation '{}': an object has no \"{}\"", source.name, name);
            } catch (const Error& error) {
                log::error("animation '{}': {} of '{}': {}", source.name, name, path, error.what());
            }
        }
        animatedObjects.push_back(std::move(animatedObject));
    }
    std::vector<Event> events;
    for (const Json& event : json["events"].list())
        events.push_back({std::clamp(event[0].toFloat(), 0.0f, length), event[1].toText()});
    // The clip gets the name of its file, without folder and extension. Code plays it by this name.
    std::string name = source.name.substr(source.name.rfind('/') + 1);
    name.resize(std::min(name.find('.'), name.size()));
    return std::make_unique<AnimationClip>(std::move(name), length, std::move(animatedObjects),
                                           std::move(events));
}

}  // namespace engine
