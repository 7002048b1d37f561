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

/// Decides how something looks: a small program for the graphics device, the values that it reads, and how
/// its pixels are blended with those that are already there. README.md explains how to write a shader. Main
/// thread only.
class Shader : public Asset {
public:
    /// How new pixels change the picture. `hidden` changes only the depth, not the picture.
    enum class Blend : std::uint8_t { none, alpha, add, multiply, hidden };

    struct Source {
        std::string name;
        int queue = 2000;  ///< render queue of materials that set none
        Blend blend = Blend::none;
        bool testsDepth = true;   ///< nearer things hide the model
        bool writesDepth = true;  ///< the model hides things behind it, even if they are drawn later
        bool showsBacks = false;  ///< triangles are visible from both sides
        /// Where several models with this shader overlap, only the first is drawn. In a RenderTexture, that
        /// needs more than 16 depth bits.
        bool drawsEachPixelOnce = false;
        bool repeatsTextures = false;                   ///< textures repeat beyond their edges
        std::vector<ShaderValues::Entry> properties{};  ///< with their default values
        std::vector<std::string> keywords{};            ///< which `fragmentSource` may check with #ifdef
        std::string fragmentSource{};                   ///< GLSL text with the function shade()

        bool operator==(const Source&) const = default;
    };

    explicit Shader(Source source);
    Shader(const Json& content, std::string name);

    /// Returns the shader with this name: from the bundle `preferredBundle` if that has one, else a built-in
    /// shader or one from any open bundle. The handle is empty if there is none.
    static Handle<Shader> named(std::string_view name, const Handle<Bundle>& preferredBundle = {});
    /// A counter that grows when a shader is created or a bundle is opened. Then named() may find a shader
    /// that it didn't find before.
    static std::uint64_t registryVersion();

    const Source& source() const { return ownSource; }
    /// The default value of a property, or null if the shader has no such property.
    const ShaderValue* property(ShaderInputName name) const;

private:
    friend class GlDevice;

    Source ownSource;
    mutable std::unique_ptr<GpuCopy> gpuCopy;
};

/// A list of shaders and keywords that are compiled in advance, so that no frame has to wait for them.
class ShaderVariantCollection : public Asset {
public:
    ShaderVariantCollection(const Json& content, std::string name, Handle<Bundle> bundle = {});

    /// Compiles all shaders of the list, and returns when they are ready, however long that takes.
    void warmUp();
    bool isWarmedUp() const { return areShadersCompiled; }
    int shaderCount() const;
    int variantCount() const { return static_cast<int>(variants.size()); }

private:
    struct Variant {
        std::string shaderName;
        std::vector<std::string> keywords;
        std::vector<std::string> properties;  ///< names of the properties that materials will set
    };
    std::vector<Variant> variants;
    Handle<Bundle> homeBundle;  ///< the bundle that is searched for the shaders first
    bool areShadersCompiled = false;
};

}  // namespace engine
