#pragma once

#include "engine/assets/Asset.h"
#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {

/// An effect on the finished 3D picture. Its values are set by name, and each kind of effect has its own:
///
/// | kind         | values with their defaults                                                            |
/// |--------------|---------------------------------------------------------------------------------------|
/// | bloom        | "intensity" 0: how strongly bright things shine beyond their edges                    |
/// | vignette     | "centre" [0.5, 0.5], "colour" [0, 0, 0], "intensity" 0, "smoothness" 0.2: multiplies  |
/// |              | the picture by this colour, more and more with the distance from the centre           |
/// | blur         | "GrabWidth" 2, "GrabHeight" 2, "Size" 1: the radius of the blur in pixels is          |
/// |              | GrabWidth * Size to the sides, and GrabHeight * Size up and down; "enableEffect" 0:   |
/// |              | 1 switches the blur on                                                                |
/// | depthOfField | "start" 10, "end" 30: distance from the camera where the blur begins, and where it is |
/// |              | strongest                                                                             |
///
/// The effect belongs to its VolumeProfile. Main thread only.
class VolumeEffect final : public Tracked {
public:
    enum class Kind : std::uint8_t { bloom, vignette, blur, depthOfField };

    explicit VolumeEffect(Kind kind) : kind(kind) {}

    const Kind kind;
    bool isActive = true;

    /// Sets a value, which then takes precedence over the values of older volumes. Returns false if this kind
    /// of effect has no such value.
    bool set(std::string_view name, const Vector4& value);
    bool set(std::string_view name, float number) { return set(name, Vector4(number, 0, 0, 0)); }
    bool set(std::string_view name, const Vector2& point) { return set(name, Vector4(point, 0, 0)); }
    bool set(std::string_view name, const Colour& colour);
    bool isSet(std::string_view name) const;
    /// Copies all values that were set in `other`, an effect of the same kind.
    void overrideWith(const VolumeEffect& other);

    /// The value with this name, or 0 if this kind of effect has none.
    Vector4 vector(std::string_view name) const;
    float number(std::string_view name) const { return vector(name).x; }
    Colour colour(std::string_view name) const;

private:
    static constexpr std::size_t maxValues = 4;
    std::array<Vector4, maxValues> values{};
    std::uint8_t assignedValuesMask = 0;  ///< one bit for each value that was set
};

/// A list of effects on the finished 3D picture, which a Volume applies. In a bundle, it is a file like
/// "look.volume.json":
///
///     {"effects": [{"kind": "bloom", "intensity": 0.8}, {"kind": "blur", "active": false, "Size": 2}]}
class VolumeProfile final : public Asset {
public:
    explicit VolumeProfile(std::string name = "") : Asset(std::move(name)) {}
    static VolumeProfile& make() { return giveToEngine(std::make_unique<VolumeProfile>()); }

    VolumeEffect& add(VolumeEffect::Kind kind);
    /// The first effect of this kind, or an empty handle.
    Handle<VolumeEffect> find(VolumeEffect::Kind kind) const;
    const std::vector<std::unique_ptr<VolumeEffect>>& effects() const { return ownEffects; }

protected:
    void onDestroyed() override { ownEffects.clear(); }

private:
    std::vector<std::unique_ptr<VolumeEffect>> ownEffects;
};

void registerVolumeAssetKind();

}  // namespace engine
