#pragma once

#include "engine/render/Shader.h"
#include "engine/render/gl/GlObject.h"

#include <GLES3/gl3.h>

#include <cstdint>
#include <map>
#include <vector>

namespace engine {

class Material;

/// A shader on the graphics device: a program for each combination of what is asked of it, compiled when it
/// is first needed. It serves all shaders with the same source, since each bundle may bring its own.
class GlShader final : public GlObject {
public:
    explicit GlShader(Shader::Source source);
    ~GlShader() override;

    enum Feature : std::uint32_t { plain = 0, clipped = 1, bent = 2 };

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
    struct Program {
        GLuint id = 0;  ///< 0 when it can't be compiled
        std::vector<Input> inputs;
        GLint toView, toWorld, opacity, clipRows, clipSharpness;
    };
    const Program& program(const Material& material, std::uint32_t features);

    static constexpr int mostClips = 4;
    static constexpr int mostBones = 256;

private:
    Program compile(std::uint64_t variant) const;

    const Shader::Source source;
    std::vector<ShaderName> keywords;
    std::vector<ShaderName> switches;  ///< properties for which the text asks whether they are set
    std::map<std::uint64_t, Program> programs;
};

}  // namespace engine
