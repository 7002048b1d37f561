#pragma once

#include "engine/render/Shader.h"
#include "engine/render/gl/GlObject.h"

#include <GLES3/gl3.h>

#include <array>
#include <atomic>
#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Material;

/// A shader on the graphics device: a program for each combination of features, keywords and set properties,
/// compiled when first needed. It serves all shaders of one source, since each bundle may bring its own.
class GlShader final : public GlObject {
public:
    explicit GlShader(Shader::Source source);
    ~GlShader() override;

    /// The last three are for light, and don't count for shaders that aren't lit.
    enum Feature : std::uint32_t { plain = 0, clipped = 1, bent = 2, shadowed = 4, foggy = 8, baked = 16 };

    /// What a program reads from the material. Each texture has a unit of its own.
    struct Input {
        ShaderName name;
        const ShaderValue* standard;
        GLint location;
        GLint unit;
        bool isPicture;
    };
    /// Whether this is the texture that a blending shader shows. On the device its colours are multiplied by
    /// their opacity, or soft edges would get dark seams when they are scaled, and render textures would look
    /// wrong. All other textures are sent as they are, since their fourth number may be anything, like gloss
    /// or the brightness of a lightmap.
    static bool isPicture(const Shader::Source& source, const ShaderValues::Entry& property);
    bool isFor(const Shader::Source& other) const { return source == other; }
    /// Its text calls what light/LightShader.h offers.
    const bool isLit;
    struct Program {
        GLuint id = 0;  ///< 0 when it can't be compiled
        std::vector<Input> inputs;
        GLint toView, toWorld, opacity, clipRows, clipSharpness;
        GLint lighting = -1, furtherLights = -1, lightmapPlace = -1;  ///< of a lit one
    };
    const Program& program(std::uint64_t variant);
    std::uint64_t variant(const Material& material, std::uint32_t features) const;

    /// How its pixels are combined with those that are already there.
    struct State {
        Shader::Blend blend = Shader::Blend::none;
        bool showsBacks = false;
        bool drawsOnce = false;
        bool testsDepth = false;
        bool writesDepth = false;
        bool ignoresDepth = false;  ///< ignores the depth

        bool operator==(const State&) const = default;
    };
    static State stateOf(const Shader::Source& source, bool ignoresDepth);
    static void use(const State& state);
    /// Sets what no State changes. To be called once for each context.
    static void setUpContext();

    // For each new combination of these, a driver may compile a program again.
    struct TextureLook {
        int width = 1, height = 1;  ///< 1, 4 for another power of two, 3 for all other sizes
        bool hasLevels = false;
        bool isDepth = false;
        std::size_t sampler = 0;  ///< index in GlSamplers::all

        auto operator<=>(const TextureLook&) const = default;
    };
    struct Look {
        std::uint64_t variant = 0;
        bool ignoresDepth = false;
        std::vector<TextureLook> textures{};  ///< in the order of its properties
        std::array<TextureLook, 2> lightmaps{};
        bool hasBones = false, hasSurfaces = false;
        bool isColour = true;
        int depthBits = 0;
        int samples = 0;  ///< 0 in a shadow map
        bool isWindow = false;

        auto operator<=>(const Look&) const = default;
    };

    /// All looks that were given to GlRehearsal. The flag tells when it is done with one, and becomes null
    /// when a frame first draws with it.
    std::map<Look, std::shared_ptr<const std::atomic<bool>>> rehearsed;
    bool isCompiled(std::uint64_t variant) const { return programs.contains(variant); }
    std::map<std::uint32_t, std::uint64_t> shown;  ///< the variant in use for each form of mesh
    /// The name of a property in the text.
    std::string inputName(const ShaderValues::Entry& property) const;

    struct Text {
        std::string name, vertex, fragment;
    };
    Text text(std::uint64_t variant) const;
    /// Returns 0 when the text can't be compiled, and logs why. Any thread may call this and connectLight().
    static GLuint link(const Text& text);
    /// The program has to be in use.
    static void connectLight(GLuint program);

    static constexpr int mostClips = 4;
    static constexpr int mostBones = 256;
    static constexpr GLsizeiptr bonesSize = GLsizeiptr{3} * mostBones * 4 * sizeof(float);

    // Where programs find what doesn't come from the material.
    static constexpr GLuint bonesBlock = 0, lightBlock = 1;
    static constexpr GLint spareUnit = 12, shadowMapUnit = 13, lightmapUnit = 14, shadowMaskUnit = 15;

private:
    // The bits of a variant after those of its features.
    static constexpr std::uint64_t middleLevel = 32, highLevel = 64, firstSwitch = 128;

    static bool callsLight(std::string_view fragment);
    Program compile(std::uint64_t variant) const;

    const Shader::Source source;
    std::vector<ShaderName> keywords;
    std::vector<ShaderName> switches;  ///< properties for which the text asks whether they are set
    const bool asksLevel;
    std::map<std::uint64_t, Program> programs;
};

}  // namespace engine
