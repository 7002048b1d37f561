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

/// One change to the finished 3D picture. Its values go by name, each kind has its own:
///
/// | kind         | values, as they are until somebody sets them                                          |
/// |--------------|---------------------------------------------------------------------------------------|
/// | bloom        | "intensity" 0: how far bright things shine beyond their edges                         |
/// | vignette     | "centre" [0.5, 0.5], "colour" [0, 0, 0], "intensity" 0, "smoothness" 0.2: multiplies  |
/// |              | the picture by its colour, the more so the farther from the centre                    |
/// | blur         | "GrabWidth" 2, "GrabHeight" 2: how many times smaller the picture is that it spreads; |
/// |              | "Size" 1: how far, in pixels of that one; "enableEffect" 0                            |
/// | depthOfField | "start" 10, "end" 30: how far from the camera things begin and cease to lose sharpness |
///
/// Its profile owns it. Main thread only.
class VolumeEffect final : public Tracked {
public:
    enum class Kind : std::uint8_t { bloom, vignette, blur, depthOfField };

    explicit VolumeEffect(Kind kind) : kind(kind) {}

    const Kind kind;
    bool isActive = true;

    /// A value that is set takes precedence over older volumes. False when this kind has no such value.
    bool set(std::string_view name, const Vector4& value);
    bool set(std::string_view name, float number) { return set(name, Vector4(number, 0, 0, 0)); }
    bool set(std::string_view name, const Vector2& place) { return set(name, Vector4(place, 0, 0)); }
    bool set(std::string_view name, const Colour& colour);
    bool isSet(std::string_view name) const;
    /// Takes over what another one of its kind has set.
    void add(const VolumeEffect& other);

    /// 0 when this kind has no such value.
    Vector4 vector(std::string_view name) const;
    float number(std::string_view name) const { return vector(name).x; }
    Colour colour(std::string_view name) const;

private:
    static constexpr std::size_t mostValues = 4;
    std::array<Vector4, mostValues> values{};
    std::uint8_t given = 0;  ///< one bit for each that is set
};

/// What a scene does to the finished 3D picture: an ordered list of effects, which a Volume applies. In a
/// bundle it is a "look.volume.json":
///
///     {"effects": [{"kind": "bloom", "intensity": 0.8}, {"kind": "blur", "active": false, "Size": 2}]}
class VolumeProfile final : public Asset {
public:
    explicit VolumeProfile(std::string name = "") : Asset(std::move(name)) {}
    /// An empty one.
    static VolumeProfile& make() { return keep(std::make_unique<VolumeProfile>()); }

    VolumeEffect& add(VolumeEffect::Kind kind);
    /// The first of this kind.
    Handle<VolumeEffect> find(VolumeEffect::Kind kind) const;
    const std::vector<std::unique_ptr<VolumeEffect>>& effects() const { return list; }

protected:
    void onDestroyed() override { list.clear(); }

private:
    std::vector<std::unique_ptr<VolumeEffect>> list;
};

void addVolumeAssetKind();

}  // namespace engine
