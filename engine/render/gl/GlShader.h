#pragma once

#include "engine/render/Shader.h"
#include "engine/render/gl/GlObject.h"

#include <GLES3/gl3.h>

#include <cstdint>
#include <map>
#include <string_view>
#include <vector>

namespace engine {

class Material;

/// A shader on the graphics device: a program for each combination of what is asked of it, compiled when it
/// is first needed. It serves all shaders with the same source, since each bundle may bring its own.
class GlShader final : public GlObject {
public:
    explicit GlShader(Shader::Source source);
    ~GlShader() override;

    /// The last three are of the light, and other shaders have no part in them.
    enum Feature : std::uint32_t { plain = 0, clipped = 1, bent = 2, shadowed = 4, foggy = 8, baked = 16 };

    /// What a program reads from the material; a texture has a place of its own.
    struct Input {
        ShaderName name;
        const ShaderValue* standard;
        GLint location;
        GLint unit;
        bool isPicture;
    };
    /// The texture that a shader shows as its picture, to be blended with what is there. On the device its
    /// colours are multiplied by their opacity: only then are soft edges free of dark seams when they are
    /// scaled, and render textures right when they are shown. All other textures lie there as they are, since
    /// their fourth number may be anything, like gloss or the brightness of a lightmap.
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
    const Program& program(const Material& material, std::uint32_t features);

    static constexpr int mostClips = 4;
    static constexpr int mostBones = 256;

    // Where a lit one finds what doesn't come from its material.
    static constexpr GLuint bonesBlock = 0, lightBlock = 1;
    static constexpr GLint shadowMapUnit = 13, lightmapUnit = 14, shadowMaskUnit = 15;

private:
    // What else makes a program another one, behind the features.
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
