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
/// is first needed.
class GlShader final : public GlObject {
public:
    explicit GlShader(const Shader::Source& source);
    ~GlShader() override;

    enum Feature : std::uint32_t { plain = 0, clipped = 1, bent = 2 };

    /// What a program reads from the material; a texture has a place of its own.
    struct Input {
        ShaderName name;
        const ShaderValue* standard;
        GLint location;
        GLint unit;
    };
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

    const Shader::Source& source;  // lives in the shader, and this with it
    std::vector<ShaderName> keywords;
    std::vector<ShaderName> switches;  ///< properties for which the text asks whether they are set
    std::map<std::uint64_t, Program> programs;
};

}  // namespace engine
