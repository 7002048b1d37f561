#include "engine/render/BuiltInShaders.h"

#include <limits>

namespace engine {
namespace {

using Blend = Shader::Blend;

constexpr float unlimited = std::numeric_limits<float>::max();
const Vector4 white{1, 1, 1, 1};
const Handle<Texture> noTexture;

// Sprites, pictures and letters.
constexpr const char* picture = R"(
#ifdef SET_Hue
#define ADJUSTS
#endif
#ifdef SET_Saturation
#define ADJUSTS
#endif
#ifdef SET_Bright
#define ADJUSTS
#endif

// Turns the hue by degrees about the grey axis.
vec3 adjusted(vec3 colour) {
    float angle = radians(_Hue);
    vec3 grey = vec3(0.57735);
    colour = colour * cos(angle) + cross(grey, colour) * sin(angle) + grey * dot(grey, colour) * (1.0 - cos(angle));
    float light = dot(colour, vec3(0.299, 0.587, 0.114));
    return clamp(mix(vec3(light), colour, _Saturation) * _Bright, 0.0, 1.0);
}

// 1 inside the shape, 0 outside, between them on the pixels of its edge. Lengths count in heights of the picture.
float roundness() {
    vec2 pixel = vec2(length(vec2(dFdx(uv.x), dFdy(uv.x))), length(vec2(dFdx(uv.y), dFdy(uv.y))));
    vec2 size = vec2(pixel.y / max(pixel.x, 1e-6), 1.0);
    vec2 place = (uv - _showCenter.xy) * size;
    float outside = _showRadius.x == 1.0
        ? length(max(abs(place) - size * 0.5 + _showRadius.z, 0.0)) - _showRadius.z
        : length(place) - _showRadius.z;
    return clamp(0.5 - outside / max(pixel.y, 1e-6), 0.0, 1.0);
}

vec4 weighed(vec2 offset, float weight) {
    vec4 colour = sampled(_MainTex, uv + offset * _Distance);
    return vec4(colour.rgb * colour.a, colour.a) * weight;
}

// One of several steps: the pixel itself and two rings around it.
vec4 blurred() {
    vec4 sum = weighed(vec2(0.0), 2.0);
    for (int i = 0; i < 8; ++i) {
        float angle = radians(45.0 * float(i));
        vec2 direction = vec2(cos(angle), sin(angle));
        sum += weighed(direction * 1.8, 1.0) + weighed(direction * 0.9, 1.0);
    }
    return vec4(sum.rgb / max(sum.a, 1e-6), sum.a / 18.0);
}

vec4 shade() {
#ifdef SET_Distance
    vec4 colour = blurred();
#else
    vec4 colour = sampled(_MainTex, uv);
#endif
#ifdef ADJUSTS
    colour.rgb = adjusted(colour.rgb);
#endif
#ifdef SET_showRadius
    colour.a *= roundness();
#endif
    return colour * tint * _Color;
}
)";

// Models and effects, which may lie in a window that clips them.
constexpr const char* model = R"(
vec4 shade() {
#ifdef SET_isUiClip
    if (_isUiClip == 1.0 && (worldPosition.x < _MinX || worldPosition.x > _MaxX ||
                             worldPosition.y < _MinY || worldPosition.y > _MaxY)) discard;
#endif
    return sampled(_MainTex, uv) * tint * _Color;
}
)";

// Free shapes in windows, like the filled polygon of a chart.
constexpr const char* freeMesh = R"(
vec4 shade() {
    vec2 place = worldPosition.xy - _UIRoot.xy;
    if (place.x < _showRect.x || place.y < _showRect.y || place.x > _showRect.z || place.y > _showRect.w) discard;
    return sampled(_MainTex, uv) * tint * _Color;
}
)";

const std::vector<ShaderValues::Entry> modelProperties{
    {"_MainTex", noTexture}, {"_Color", white},     {"_isUiClip", 0.0f},  {"_MinX", -unlimited},
    {"_MaxX", unlimited},    {"_MinY", -unlimited}, {"_MaxY", unlimited},
};

}  // namespace

const std::vector<Shader::Source>& builtInShaders() {
    static const std::vector<Shader::Source> shaders{
        {.name = "Unlit/Transparent Colored",
         .queue = 3000,
         .blend = Blend::alpha,
         .writesDepth = false,
         .showsBacks = true,
         .properties = {{"_MainTex", noTexture},
                        {"_Color", white},
                        {"_Hue", 0.0f},
                        {"_Saturation", 1.0f},
                        {"_Bright", 1.0f},
                        {"_showRadius", Vector4(0, 0, 0.5f, 1)},
                        {"_showCenter", Vector4(0.5f, 0.5f, 0, 1)},
                        {"_Distance", 0.0f}},
         .fragment = picture},
        {.name = "UI/Free mesh",
         .queue = 3000,
         .blend = Blend::alpha,
         .writesDepth = false,
         .showsBacks = true,
         .properties = {{"_MainTex", noTexture},
                        {"_Color", white},
                        {"_showRect", Vector4(-unlimited, -unlimited, unlimited, unlimited)},
                        {"_UIRoot", Vector4(0)}},
         .fragment = freeMesh},
        {.name = "UI/Mask",
         .queue = 3000,
         .blend = Blend::hidden,
         .showsBacks = true,
         .fragment = "vec4 shade() { return vec4(1.0); }"},
        {.name = "Model/Unlit", .repeats = true, .properties = modelProperties, .fragment = model},
        {.name = "Model/Transparent",
         .queue = 3000,
         .blend = Blend::alpha,
         .writesDepth = false,
         .showsBacks = true,
         .repeats = true,
         .properties = modelProperties,
         .fragment = model},
        {.name = "Model/Glow",
         .queue = 3000,
         .blend = Blend::add,
         .writesDepth = false,
         .showsBacks = true,
         .repeats = true,
         .properties = modelProperties,
         .fragment = model},
    };
    return shaders;
}

}  // namespace engine
