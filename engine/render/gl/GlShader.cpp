#include "engine/render/gl/GlShader.h"

#include "engine/core/Log.h"
#include "engine/render/Material.h"
#include "engine/render/Quality.h"
#include "engine/render/light/LightShader.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <string>
#include <utility>

namespace engine {
namespace {

constexpr std::string_view shaderVersionHeader = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;  // needed for depth textures
)";

constexpr std::string_view vertexShaderSource = R"(
layout(location = 0) in vec3 vertexPosition;
layout(location = 1) in vec2 vertexUv;
layout(location = 2) in vec4 vertexTint;
uniform mat4 toClipSpace;
uniform mat4 toWorld;
out vec2 uv;
out vec4 tint;
out vec3 worldPosition;

#ifdef CLIPPED
uniform vec4 clipRows[8];
out vec4 clipCoordinates[2];
#endif

#ifdef SKINNED
layout(location = 3) in uvec4 vertexBones;
layout(location = 4) in vec4 vertexBoneWeights;
layout(std140) uniform Bones { vec4 boneRows[3 * 256]; };

vec4 blendedBoneRow(uint rowIndex) {
    return boneRows[vertexBones.x * 3u + rowIndex] * vertexBoneWeights.x +
           boneRows[vertexBones.y * 3u + rowIndex] * vertexBoneWeights.y +
           boneRows[vertexBones.z * 3u + rowIndex] * vertexBoneWeights.z +
           boneRows[vertexBones.w * 3u + rowIndex] * vertexBoneWeights.w;
}
#endif

#ifdef LIT
layout(location = 5) in vec3 vertexNormal;
layout(location = 6) in vec2 vertexLightmapUv;
uniform vec4 lightmapRegion;
out vec3 worldNormal;
out vec2 lightmapUv;

void setLightingOutputs() {
    vec3 normal = vertexNormal;
#ifdef SKINNED
    normal = vec3(dot(blendedBoneRow(0u).xyz, normal), dot(blendedBoneRow(1u).xyz, normal),
                  dot(blendedBoneRow(2u).xyz, normal));
#endif
    // The cross products keep the normal perpendicular to the surface, even if x, y and z have different scales.
    vec3 xAxis = toWorld[0].xyz, yAxis = toWorld[1].xyz, zAxis = toWorld[2].xyz;
    normal = cross(yAxis, zAxis) * normal.x + cross(zAxis, xAxis) * normal.y + cross(xAxis, yAxis) * normal.z;
    worldNormal = normal / max(length(normal), 1e-20);
    lightmapUv = vertexLightmapUv * lightmapRegion.xy + lightmapRegion.zw;
}
#endif

void main() {
    vec4 localPosition = vec4(vertexPosition, 1.0);
#ifdef SKINNED
    localPosition = vec4(dot(blendedBoneRow(0u), localPosition), dot(blendedBoneRow(1u), localPosition),
                         dot(blendedBoneRow(2u), localPosition), 1.0);
#endif
#ifdef CLIPPED
    clipCoordinates[0] = vec4(dot(clipRows[0], localPosition), dot(clipRows[1], localPosition),
                              dot(clipRows[2], localPosition), dot(clipRows[3], localPosition));
    clipCoordinates[1] = vec4(dot(clipRows[4], localPosition), dot(clipRows[5], localPosition),
                              dot(clipRows[6], localPosition), dot(clipRows[7], localPosition));
#endif
    uv = vertexUv;
    tint = vertexTint;
    worldPosition = (toWorld * localPosition).xyz;
    gl_Position = toClipSpace * localPosition;
#ifdef LIT
    setLightingOutputs();
#endif
}
)";

constexpr std::string_view fragmentShaderStart = R"(
in vec2 uv;
in vec4 tint;
in vec3 worldPosition;
out vec4 pixel;
uniform float opacity;

vec4 sampled(sampler2D sampledTexture, vec2 position) {
    return texture(sampledTexture, position);
}
)";

// For shaders that blend: when they call sampled() with their main texture, its colours are divided by their
// opacity again, see isPremultiplied(). The bias of -0.5 makes the device choose sharper mip levels.
constexpr std::string_view premultipliedTextureShaderSource = R"(
uniform sampler2D premultipliedMainTexture;
struct MainTexture { bool isPremultiplied; };
const MainTexture _MainTex = MainTexture(true);

vec4 sampled(MainTexture mainTexture, vec2 position) {
    vec4 colour = texture(premultipliedMainTexture, position, -0.5);
    return vec4(colour.rgb / max(colour.a, 0.0001), colour.a);
}
)";

constexpr std::string_view fragmentShaderEnd = R"(
#ifdef CLIPPED
in vec4 clipCoordinates[2];
uniform vec2 clipSharpness[4];

float clipOpacity() {
    vec4 firstTwoRegions = clamp((1.0 - abs(clipCoordinates[0])) * vec4(clipSharpness[0], clipSharpness[1]), 0.0, 1.0);
    vec4 lastTwoRegions = clamp((1.0 - abs(clipCoordinates[1])) * vec4(clipSharpness[2], clipSharpness[3]), 0.0, 1.0);
    vec4 allRegions = firstTwoRegions * lastTwoRegions;
    return allRegions.x * allRegions.y * allRegions.z * allRegions.w;
}
#endif

void main() {
    vec4 colour = shade();
    colour.a = clamp(colour.a, 0.0, 1.0) * opacity;
#ifdef CLIPPED
    colour.a *= clipOpacity();
#endif
)";

constexpr std::array<std::string_view, 5> pixelOutputCode{
    "pixel = vec4(colour.rgb, 1.0);",
    "pixel = vec4(colour.rgb * colour.a, colour.a);",
    // For `add`: a brighter pixel gets a higher opacity, so that it is also visible in a render texture.
    "colour.rgb *= colour.a; pixel = vec4(colour.rgb, min(max(max(colour.r, colour.g), colour.b), 1.0));",
    "pixel = vec4(mix(vec3(1.0), colour.rgb, colour.a), 1.0);",
    "pixel = vec4(0.0);",
};

constexpr std::array<const char*, std::variant_size_v<ShaderValue>> uniformTypes{"float", "vec4", "mat4",
                                                                                 "sampler2D"};

GLuint compileStage(GLenum kind, const std::string& text, const std::string& name) {
    const GLuint stage = glCreateShader(kind);
    const char* const sourceText = text.c_str();
    glShaderSource(stage, 1, &sourceText, nullptr);
    glCompileShader(stage);
    GLint hasSucceeded = 0;
    glGetShaderiv(stage, GL_COMPILE_STATUS, &hasSucceeded);
    if (hasSucceeded) return stage;
    std::array<char, 2000> errorText{};
    glGetShaderInfoLog(stage, errorText.size(), nullptr, errorText.data());
    log::error("shader '{}': {}", name, errorText.data());
    glDeleteShader(stage);
    return 0;
}

}  // namespace

/// Also returns true if only a comment in the shader names a light function, which costs a little speed.
bool GlShader::callsLightFunction(std::string_view fragmentSource) {
    constexpr std::array<std::string_view, 7> lightFunctions{
        "lit(", "lightOn(", "fogged(", "surfaceNormal(", "towardsEye(", "sunReaches(", "hasSun("};
    return std::ranges::any_of(lightFunctions, [&](std::string_view functionCall) {
        return fragmentSource.find(functionCall) != fragmentSource.npos;
    });
}

bool GlShader::isPremultiplied(const Shader::Source& source, const ShaderValues::Entry& property) {
    static const ShaderInputName mainTextureName("_MainTex");
    return source.blend != Shader::Blend::none && property.name == mainTextureName &&
           std::holds_alternative<Handle<Texture>>(property.value);
}

GlShader::GlShader(Shader::Source shaderSource)
    : isLit(callsLightFunction(shaderSource.fragmentSource)),
      source(std::move(shaderSource)),
      usesShaderLevel(isLit || source.fragmentSource.find("LEVEL") != std::string::npos) {
    for (const std::string& keyword : source.keywords) keywords.emplace_back(keyword);
    for (const auto& [name, value] : source.properties)
        if (source.fragmentSource.find("SET" + name.text()) != std::string::npos)
            propertiesWithMacro.push_back(name);
}

GlShader::~GlShader() {
    if (isUsable())
        for (const auto& [variant, program] : programs) glDeleteProgram(program.id);
}

GlShader::State GlShader::stateOf(const Shader::Source& source, bool ignoresDepth) {
    return {source.blend,      source.showsBacks,  source.drawsEachPixelOnce,
            source.testsDepth, source.writesDepth, ignoresDepth};
}

void GlShader::setUpContext() {
    glFrontFace(GL_CW);
    glStencilFunc(GL_EQUAL, 0, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
}

void GlShader::applyState(const State& state) {
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glEnable(GL_BLEND);
    switch (state.blend) {
        case Shader::Blend::none: glDisable(GL_BLEND); break;
        case Shader::Blend::alpha: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
        case Shader::Blend::add: glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
        case Shader::Blend::multiply: glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE); break;
        case Shader::Blend::hidden: glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE); break;
    }
    state.showsBacks ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
    state.drawsEachPixelOnce ? glEnable(GL_STENCIL_TEST) : glDisable(GL_STENCIL_TEST);
    const bool usesDepth = (state.testsDepth || state.writesDepth) && !state.ignoresDepth;
    usesDepth ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    glDepthFunc(state.testsDepth ? GL_LEQUAL : GL_ALWAYS);
    glDepthMask(state.writesDepth);
}

std::uint64_t GlShader::variant(const Material& material, std::uint32_t features) const {
    std::uint64_t variant = isLit ? features : features & (clipped | skinned);
    if (usesShaderLevel) {
        const int level = Quality::getInstance().shaderLevel;
        variant |= level >= 600 ? highShaderLevelBit : level >= 300 ? middleShaderLevelBit : 0;
    }
    std::uint64_t bit = firstKeywordBit;
    for (const ShaderInputName keyword : keywords) {
        if (material.keyword(keyword) || shaderGlobals::keyword(keyword)) variant |= bit;
        bit <<= 1;
    }
    for (const ShaderInputName property : propertiesWithMacro) {
        if (material.isSet(property) || shaderGlobals::find(property)) variant |= bit;
        bit <<= 1;
    }
    return variant;
}

const GlShader::Program& GlShader::program(std::uint64_t variant) {
    const auto existingProgram = programs.find(variant);
    return existingProgram != programs.end() ? existingProgram->second
                                             : programs.emplace(variant, compile(variant)).first->second;
}

GlShader::ProgramSource GlShader::sourceFor(std::uint64_t variant) const {
    std::string defines;
    const auto define = [&](bool isDefined, const std::string& name) {
        if (isDefined) defines += "#define " + name + "\n";
    };
    define(variant & clipped, "CLIPPED");
    define(variant & skinned, "SKINNED");
    define(isLit, "LIT");
    define(variant & shadowed, "SHADOWED");
    define(variant & foggy, "FOGGY");
    define(variant & baked, "BAKED");
    defines += variant & highShaderLevelBit     ? "#define LEVEL 600\n"
               : variant & middleShaderLevelBit ? "#define LEVEL 300\n"
                                                : "#define LEVEL 200\n";
    std::uint64_t bit = firstKeywordBit;
    for (const ShaderInputName keyword : keywords) {
        define(variant & bit, keyword.text());
        bit <<= 1;
    }
    for (const ShaderInputName property : propertiesWithMacro) {
        define(variant & bit, "SET" + property.text());
        bit <<= 1;
    }

    std::string inputDeclarations;
    for (const ShaderValues::Entry& property : source.properties)
        inputDeclarations +=
            isPremultiplied(source, property)
                ? std::string(premultipliedTextureShaderSource)
                : fmt::format("uniform {} {};\n", uniformTypes[property.value.index()], property.name.text());
    const std::string sharedHeader = std::string(shaderVersionHeader) + defines;
    return {source.name, sharedHeader + std::string(vertexShaderSource),
            fmt::format("{}{}{}{}#line 1\n{}{}{}\n}}\n", sharedHeader, fragmentShaderStart,
                        isLit ? lightFunctionsSource : "", inputDeclarations, source.fragmentSource,
                        fragmentShaderEnd, pixelOutputCode[static_cast<std::size_t>(source.blend)])};
}

GLuint GlShader::link(const ProgramSource& programSource) {
    const GLuint vertexStage = compileStage(GL_VERTEX_SHADER, programSource.vertex, programSource.name);
    const GLuint fragmentStage = compileStage(GL_FRAGMENT_SHADER, programSource.fragment, programSource.name);
    GLuint program = 0;
    if (vertexStage && fragmentStage) {
        program = glCreateProgram();
        glAttachShader(program, vertexStage);
        glAttachShader(program, fragmentStage);
        glLinkProgram(program);
        GLint hasSucceeded = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &hasSucceeded);
        if (!hasSucceeded) {
            log::error("shader '{}' can't be linked", programSource.name);
            glDeleteProgram(std::exchange(program, 0));
        }
    }
    glDeleteShader(vertexStage);
    glDeleteShader(fragmentStage);
    return program;
}

void GlShader::connectSharedUniforms(GLuint program) {
    for (const auto& [name, binding] :
         {std::pair("Bones", bonesBlockBinding), std::pair("Light", lightBlockBinding)}) {
        const GLuint block = glGetUniformBlockIndex(program, name);
        if (block != GL_INVALID_INDEX) glUniformBlockBinding(program, block, binding);
    }
    for (const auto& [name, unit] :
         {std::pair("shadowMap", shadowMapTextureUnit), std::pair("lightmapColour", lightmapTextureUnit),
          std::pair("shadowMask", shadowMaskTextureUnit)})
        glUniform1i(glGetUniformLocation(program, name), unit);
}

std::string GlShader::uniformName(const ShaderValues::Entry& property) const {
    return isPremultiplied(source, property) ? "premultipliedMainTexture" : property.name.text();
}

GlShader::Program GlShader::compile(std::uint64_t variant) const {
    Program program;
    program.id = link(sourceFor(variant));
    if (!program.id) return program;

    glUseProgram(program.id);
    connectSharedUniforms(program.id);
    const auto uniformLocation = [&](const char* name) { return glGetUniformLocation(program.id, name); };
    program.toClipSpace = uniformLocation("toClipSpace");
    program.toWorld = uniformLocation("toWorld");
    program.opacity = uniformLocation("opacity");
    program.clipRows = uniformLocation("clipRows");
    program.clipSharpness = uniformLocation("clipSharpness");
    if (isLit) {
        program.lighting = uniformLocation("lighting");
        program.furtherLights = uniformLocation("furtherLights");
        program.lightmapRegion = uniformLocation("lightmapRegion");
    }
    GLint unit = 0;
    for (const ShaderValues::Entry& property : source.properties) {
        const GLint location = uniformLocation(uniformName(property).c_str());
        if (location < 0) continue;  // this variant doesn't use the property
        const bool isTexture = std::holds_alternative<Handle<Texture>>(property.value);
        if (isTexture) glUniform1i(location, unit);
        program.inputs.push_back({property.name, &property.value, location, isTexture ? unit++ : 0,
                                  isPremultiplied(source, property)});
    }
    return program;
}

}  // namespace engine
