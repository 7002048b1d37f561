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

/// A value over time: a smooth curve through keys, constant before the first and after the last one.
template <class T>
class Track {
public:
    struct Key {
        float time;
        T value;
        T tangent;  ///< change of the value per second
    };

    bool empty() const { return keys.empty(); }

    T valueAt(float time) const {
        const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
        if (next == keys.begin()) return next->value;
        const Key& left = *std::prev(next);
        if (next == keys.end()) return left.value;
        const Key& right = *next;

        const float span = right.time - left.time;
        return interpolateHermite(left.value, left.tangent, right.value, right.tangent, span,
                                  (time - left.time) / span);
    }

    std::vector<Key> keys;  ///< sorted by time
};

/// An animation: moves objects over time, and calls functions at certain moments. It finds its objects by
/// their paths below the object that plays the clip, so it fits all models whose objects have the same names.
/// README.md shows an example.
class AnimationClip final : public Asset {
public:
    /// What the clip does with one object. A value whose track has no keys isn't changed.
    struct AnimatedObject {
        std::string path;  ///< from the object that plays the clip; empty for that object itself
        Track<Vector3> position;
        Track<Vector4> rotation;  ///< x, y, z and w of a Rotation; only normalized at the keys
        Track<Vector3> scale;
        Track<float> fieldOfView;  ///< of the object's camera, in degrees
        Track<float> shown;        ///< the object is shown while this is 0.5 or more
    };
    struct Event {
        float time;
        /// Name of a function that is called on all components of the object that plays the clip.
        std::string function;
    };

    AnimationClip(std::string name, float length, std::vector<AnimatedObject> animatedObjects,
                  std::vector<Event> events);
    static std::unique_ptr<Asset> read(AssetKind::Source source);

    /// Appends the functions of the events from time `from` until just before time `to`. The events at the
    /// end of the clip are included when `to` reaches it.
    void listEvents(float from, float to, std::vector<std::string>& functions) const;

    const float length;  ///< seconds, above 0
    const std::vector<AnimatedObject> animatedObjects;
    const std::vector<Event> events;  ///< sorted by time
};

}  // namespace engine
