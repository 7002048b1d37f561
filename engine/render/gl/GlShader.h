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

/// A shader on the graphics device. It has one program for each combination of features, keywords and
/// properties that materials use. A program is compiled when it is first needed. Shaders with the same source
/// share a GlShader, because each bundle may bring its own copy of a shader.
class GlShader final : public GlObject {
public:
    explicit GlShader(Shader::Source shaderSource);
    ~GlShader() override;

    /// What a program has to support. The last three are for light, and are ignored for shaders that aren't
    /// lit.
    enum Feature : std::uint32_t { plain = 0, clipped = 1, skinned = 2, shadowed = 4, foggy = 8, baked = 16 };

    /// A value that a program reads from the material. Each texture has its own texture unit.
    struct Input {
        ShaderInputName name;
        const ShaderValue* defaultValue;
        GLint location;
        GLint unit;
        bool isPremultiplied;
    };
    /// True for the main texture of a shader that blends. On the device, the colours of this texture are
    /// multiplied by their opacity, see README.md.
    static bool isPremultiplied(const Shader::Source& source, const ShaderValues::Entry& property);
    bool hasSameSource(const Shader::Source& other) const { return source == other; }
    /// True if the shader calls one of the functions in light/LightShader.h.
    const bool isLit;
    struct Program {
        GLuint id = 0;  ///< 0 if the program can't be compiled
        std::vector<Input> inputs;
        GLint toClipSpace, toWorld, opacity, clipRows, clipSharpness;
        GLint lighting = -1, furtherLights = -1, lightmapRegion = -1;  ///< only for lit shaders
    };
    const Program& program(std::uint64_t variant);
    std::uint64_t variant(const Material& material, std::uint32_t features) const;

    /// How new pixels are combined with those that are already there, see Shader::Source.
    struct State {
        Shader::Blend blend = Shader::Blend::none;
        bool showsBacks = false;
        bool drawsEachPixelOnce = false;
        bool testsDepth = false;
        bool writesDepth = false;
        bool ignoresDepth = false;  ///< neither tests nor writes the depth, whatever the shader says

        bool operator==(const State&) const = default;
    };
    static State stateOf(const Shader::Source& source, bool ignoresDepth);
    static void applyState(const State& state);
    /// Sets the OpenGL options that no State changes. Call this once for each context.
    static void setUpContext();

    // For each new combination of the values in the next two structs, a driver may compile the shader program
    // again. GlBackgroundCompiler does that in advance.
    struct TextureKind {
        /// A category instead of the real size: 1 for one pixel, 4 for any other power of two, 3 for all
        /// other sizes.
        int width = 1, height = 1;
        bool hasMipLevels = false;
        bool isDepthTexture = false;
        std::size_t samplerIndex = 0;  ///< index in GlSamplers::samplerNames

        auto operator<=>(const TextureKind&) const = default;
    };
    struct PipelineKey {
        std::uint64_t variant = 0;
        bool ignoresDepth = false;
        std::vector<TextureKind> textures{};  ///< in the order of the shader's properties
        std::array<TextureKind, 2> lightmaps{};
        bool hasBones = false, hasNormals = false;
        bool usesRgbaFormat = true;
        int depthBits = 0;
        int samples = 0;  ///< for each pixel; 0 for a shadow map
        bool drawsToWindow = false;

        auto operator<=>(const PipelineKey&) const = default;
    };

    /// The programs that the background thread has to compile. The flag of a program becomes true when it is
    /// compiled, and is replaced by null when a frame first draws with the program.
    std::map<PipelineKey, std::shared_ptr<const std::atomic<bool>>> requestedPrograms;
    bool isCompiled(std::uint64_t variant) const { return programs.contains(variant); }
    /// The variant that is drawn now, for each combination of the features `clipped`, `skinned` and `baked`.
    std::map<std::uint32_t, std::uint64_t> shownVariants;
    /// The name that a property has in the shader's text.
    std::string uniformName(const ShaderValues::Entry& property) const;

    struct ProgramSource {
        std::string name, vertex, fragment;
    };
    ProgramSource sourceFor(std::uint64_t variant) const;
    /// Returns 0 when the text can't be compiled, and logs why. Any thread may call this and
    /// connectSharedUniforms().
    static GLuint link(const ProgramSource& programSource);
    /// Tells the program where to find light, bones, shadow map and lightmaps. The program has to be in use.
    static void connectSharedUniforms(GLuint program);

    static constexpr int maxClipRegions = 4;
    static constexpr int maxBones = 256;
    static constexpr GLsizeiptr bonesBlockBytes = GLsizeiptr{3} * maxBones * 4 * sizeof(float);

    // The uniform blocks and texture units for everything that doesn't come from the material.
    static constexpr GLuint bonesBlockBinding = 0, lightBlockBinding = 1;
    static constexpr GLint spareTextureUnit = 12, shadowMapTextureUnit = 13, lightmapTextureUnit = 14,
                           shadowMaskTextureUnit = 15;

private:
    // A variant is a number. Its lowest bits are the features. Then come two bits for the shader level, and
    // one for each keyword and each entry of `propertiesWithMacro`.
    static constexpr std::uint64_t middleShaderLevelBit = 32, highShaderLevelBit = 64, firstKeywordBit = 128;

    static bool callsLightFunction(std::string_view fragmentSource);
    Program compile(std::uint64_t variant) const;

    const Shader::Source source;
    std::vector<ShaderInputName> keywords;
    /// Properties that have a macro in the shader's text, like SET_Hue for "_Hue". The macro is defined if
    /// the property is set.
    std::vector<ShaderInputName> propertiesWithMacro;
    const bool usesShaderLevel;
    std::map<std::uint64_t, Program> programs;
};

}  // namespace engine
