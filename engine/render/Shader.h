#pragma once

#include "engine/assets/Asset.h"
#include "engine/render/ShaderValues.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Bundle;
class Json;

/// How something looks: a small program for the graphics device, the values that it reads, and how its pixels
/// are blended with those that are already there. README.md tells how one is written. Main thread only.
class Shader : public Asset {
public:
    /// `hidden` leaves the picture as it is and only changes the depth.
    enum class Blend : std::uint8_t { none, alpha, add, multiply, hidden };

    struct Source {
        std::string name;
        int queue = 2000;  ///< of materials that set none
        Blend blend = Blend::none;
        bool testsDepth = true;  ///< what is nearer hides it
        bool writesDepth = true;
        bool showsBacks = false;
        bool drawsOnce = false;                         ///< where such things overlap, only the first shows
        bool repeats = false;                           ///< textures go on beyond their edges
        std::vector<ShaderValues::Entry> properties{};  ///< with their default values
        std::vector<std::string> keywords{};            ///< that `fragment` may ask for
        std::string fragment{};

        bool operator==(const Source&) const = default;
    };

    explicit Shader(Source source);
    Shader(const Json& content, std::string name);

    /// From this bundle if it has one of that name, else built in or from any open bundle; none for an
    /// unknown name.
    static Handle<Shader> named(std::string_view name, const Handle<Bundle>& first = {});
    /// Grows whenever named() may find a shader that wasn't there before.
    static std::uint64_t arrivals();

    const Source& source() const { return text; }
    /// The default value, or null when the shader has no such property.
    const ShaderValue* property(ShaderName name) const;

private:
    friend class GlDevice;

    Source text;
    mutable std::unique_ptr<DeviceCopy> deviceCopy;
};

/// Shaders with keywords, to be compiled in advance, so that no frame waits for them.
class ShaderVariantCollection : public Asset {
public:
    ShaderVariantCollection(const Json& content, std::string name, Handle<Bundle> bundle = {});

    /// Returns when all are compiled, however long that takes.
    void warmUp();
    bool isWarmedUp() const { return isWarm; }
    int shaderCount() const;
    int variantCount() const { return static_cast<int>(variants.size()); }

private:
    struct Variant {
        std::string shader;
        std::vector<std::string> keywords;
        std::vector<std::string> properties;  ///< that materials set, see README.md
    };
    std::vector<Variant> variants;
    Handle<Bundle> home;  ///< where the shaders are looked for first
    bool isWarm = false;
};

}  // namespace engine
