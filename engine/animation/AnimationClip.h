#pragma once

#include "engine/assets/Asset.h"
#include "engine/assets/AssetKind.h"
#include "engine/math/Curve.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// A value over time: a smooth line through given keys, whose slope is 0 where the value turns back. Before
/// the first and after the last key it keeps their values.
template <class T>
class Track {
public:
    struct Key {
        float time;
        T value;
        T slope;  ///< value per second
    };

    bool empty() const { return keys.empty(); }

    T at(float time) const {
        const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
        if (next == keys.begin()) return next->value;
        const Key& left = *std::prev(next);
        if (next == keys.end()) return left.value;
        const Key& right = *next;

        const float span = right.time - left.time;
        return smoothBetween(left.value, left.slope, right.value, right.slope, span,
                             (time - left.time) / span);
    }

    std::vector<Key> keys;  ///< sorted by time
};

/// Moves objects over time, and calls functions at certain moments. It finds the objects by their path from
/// the one that plays it, so it fits every model whose objects are named alike. README.md shows one.
class AnimationClip final : public Asset {
public:
    /// What happens to one object. A value whose track has no keys isn't changed.
    struct Part {
        std::string path;  ///< empty for the playing object itself
        Track<Vector3> position;
        Track<Vector4> rotation;  ///< the four numbers of a Rotation, not scaled to length 1
        Track<Vector3> scale;
        Track<float> fieldOfView;  ///< of the camera there
        Track<float> shown;        ///< from 0.5 up
    };
    struct Event {
        float time;
        std::string function;  ///< called by name on the components of the playing object
    };

    AnimationClip(std::string name, float length, std::vector<Part> parts, std::vector<Event> events);
    static std::unique_ptr<Asset> read(AssetKind::Source source);

    /// Lists the functions of the events from one time on until just before another. The events at the end of
    /// the clip are included when `to` reaches it.
    void listEvents(float from, float to, std::vector<std::string>& functions) const;

    const float length;  ///< seconds, above 0
    const std::vector<Part> parts;
    const std::vector<Event> events;  ///< sorted; those at the end come once in each round
};

}  // namespace engine
