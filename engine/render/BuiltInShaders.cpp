#include "engine/render/BuiltInShaders.h"

#include <limits>

namespace engine {
namespace {

using Blend = Shader::Blend;

constexpr float unlimited = std::numeric_limits<float>::max();
const Vector4 white{1, 1, 1, 1};
const Handle<Texture> noTexture;

// The shader for sprites, pictures and text.
constexpr const char* spriteShaderSource = R"(
#ifdef SET_Hue
#define ADJUSTS_COLOUR
#endif
#ifdef SET_Saturation
#define ADJUSTS_COLOUR
#endif
#ifdef SET_Bright
#define ADJUSTS_COLOUR
#endif

// Turns the hue about the grey axis of the colour space, then changes saturation and brightness.
vec3 adjustedColour(vec3 colour) {
    float angle = radians(_Hue);
    vec3 greyAxis = vec3(0.57735);
    colour = colour * cos(angle) + cross(greyAxis, colour) * sin(angle) +
             greyAxis * dot(greyAxis, colour) * (1.0 - cos(angle));
    float luminance = dot(colour, vec3(0.299, 0.587, 0.114));
    return clamp(mix(vec3(luminance), colour, _Saturation) * _Bright, 0.0, 1.0);
}

// _showRadius cuts the picture to a circle or to a rectangle with round corners. This returns how much of this pixel
// lies inside, from 0 to 1. The unit of length is the height of the picture.
float shapeCoverage() {
    vec2 pixelSize = vec2(length(vec2(dFdx(uv.x), dFdy(uv.x))), length(vec2(dFdx(uv.y), dFdy(uv.y))));
    vec2 pictureSize = vec2(pixelSize.y / max(pixelSize.x, 1e-6), 1.0);
    vec2 offsetFromCentre = (uv - _showCenter.xy) * pictureSize;
    float distanceOutside = _showRadius.x == 1.0
        ? length(max(abs(offsetFromCentre) - pictureSize * 0.5 + _showRadius.z, 0.0)) - _showRadius.z
        : length(offsetFromCentre) - _showRadius.z;
    return clamp(0.5 - distanceOutside / max(pixelSize.y, 1e-6), 0.0, 1.0);
}

vec4 weightedSample(vec2 offset, float weight) {
    vec4 colour = sampled(_MainTex, uv + offset * _Distance);
    return vec4(colour.rgb * colour.a, colour.a) * weight;
}

// Averages the pixel and two rings around it. To blur a picture more, it is drawn several times.
vec4 blurredSample() {
    vec4 sum = weightedSample(vec2(0.0), 2.0);
    for (int i = 0; i < 8; ++i) {
        float angle = radians(45.0 * float(i));
        vec2 direction = vec2(cos(angle), sin(angle));
        sum += weightedSample(direction * 1.8, 1.0) + weightedSample(direction * 0.9, 1.0);
    }
    return vec4(sum.rgb / max(sum.a, 1e-6), sum.a / 18.0);
}

vec4 shade() {
#ifdef SET_Distance
    vec4 colour = blurredSample();
#else
    vec4 colour = sampled(_MainTex, uv);
#endif
#ifdef ADJUSTS_COLOUR
    colour.rgb = adjustedColour(colour.rgb);
#endif
#ifdef SET_showRadius
    colour.a *= shapeCoverage();
#endif
    return colour * tint * _Color;
}
)";

// For models and effects inside a window of the user interface: cuts them off at the window's edges.
const std::string windowClippingShaderSource = R"(
void clipToWindow() {
#ifdef SET_isUiClip
    if (_isUiClip == 1.0 && (worldPosition.x < _MinX || worldPosition.x > _MaxX ||
                             worldPosition.y < _MinY || worldPosition.y > _MaxY)) discard;
#endif
}
)";

const std::string unlitModelShaderSource = windowClippingShaderSource + R"(
vec4 shade() {
    clipToWindow();
    return sampled(_MainTex, uv) * tint * _Color;
}
)";

const std::string litModelShaderSource = windowClippingShaderSource + R"(
vec4 shade() {
    clipToWindow();
    vec4 colour = sampled(_MainTex, uv) * tint * _Color * _BaseColor;
    vec3 normal = surfaceNormal();
    colour.rgb = colour.rgb * lightOn(normal) + _EmissionColor.rgb;
#ifdef SET_RimColor
    colour.rgb += _RimColor.rgb * smoothstep(1.0 - _RimWidth, 1.0, 1.0 - max(dot(normal, towardsEye()), 0.0));
#endif
    return vec4(fogged(colour.rgb), colour.a * _Opacity);
}
)";

// From straight above, a mirror shows more of its own colour than from the side.
constexpr const char* mirrorShaderSource = R"(
vec4 shade() {
    vec4 reflectionPosition = _ReflectionMatrix * vec4(worldPosition, 1.0);
    vec3 reflectedColour = sampled(_ReflectionTex, reflectionPosition.xy / reflectionPosition.w * 0.5 + 0.5).rgb;
    vec3 normal = surfaceNormal();
    vec3 surfaceColour = sampled(_MainTex, uv).rgb * tint.rgb * _Color.rgb * lightOn(normal);
    float reflectedFraction = _Reflection + (1.0 - _Reflection) * pow(1.0 - max(dot(normal, towardsEye()), 0.0), 3.0);
    return vec4(fogged(mix(surfaceColour, reflectedColour, reflectedFraction)), 1.0);
}
)";

// A panorama, or a gradient from the colour of the sky to those of the horizon and the ground.
constexpr const char* skyShaderSource = R"(
vec4 shade() {
    vec3 viewDirection = -towardsEye();
    float skyRotation = radians(_EnableRotation == 1.0 ? _Rotation : 0.0);
    float panoramaU = fract(atan(viewDirection.x, viewDirection.z) / 6.2831853 + 0.5 - skyRotation / 6.2831853);
    // At the panorama's seam, this coordinate jumps from 1 to 0, so the GPU would use the smallest mip level. The
    // pixels at the seam therefore use a second coordinate, which jumps elsewhere.
    float shiftedPanoramaU = fract(panoramaU + 0.5) - 0.5;
    panoramaU = fwidth(panoramaU) < fwidth(shiftedPanoramaU) + 0.001 ? panoramaU : shiftedPanoramaU;
    vec3 colour = mix(_HorizonColor.rgb, viewDirection.y > 0.0 ? _SkyColor.rgb : _GroundColor.rgb,
                      pow(abs(viewDirection.y), 0.6));
    return vec4(sampled(_MainTex, vec2(panoramaU, asin(clamp(viewDirection.y, -1.0, 1.0)) / 3.1415927 + 0.5)).rgb *
                    colour, 1.0);
}
)";

// The shader for meshes of any shape in the user interface, like the filled polygon of a chart.
constexpr const char* uiMeshShaderSource = R"(
vec4 shade() {
    vec2 uiPosition = worldPosition.xy - _UIRoot.xy;
    if (uiPosition.x < _showRect.x || uiPosition.y < _showRect.y ||
        uiPosition.x > _showRect.z || uiPosition.y > _showRect.w) discard;
    return sampled(_MainTex, uv) * tint * _Color;
}
)";

const std::vector<ShaderValues::Entry> modelShaderProperties{
    {"_MainTex", noTexture}, {"_Color", white},     {"_isUiClip", 0.0f},  {"_MinX", -unlimited},
    {"_MaxX", unlimited},    {"_MinY", -unlimited}, {"_MaxY", unlimited},
};

std::vector<ShaderValues::Entry> litModelShaderProperties() {
    std::vector<ShaderValues::Entry> properties = modelShaderProperties;
    properties.insert(properties.end(), {{"_BaseColor", white},
                                         {"_EmissionColor", Vector4(0)},
                                         {"_RimColor", Vector4(0)},
                                         {"_RimWidth", 0.5f},
                                         {"_Opacity", 1.0f}});
    return properties;
}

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
         .fragmentSource = spriteShaderSource},
        {.name = "UI/Free mesh",
         .queue = 3000,
         .blend = Blend::alpha,
         .writesDepth = false,
         .showsBacks = true,
         .properties = {{"_MainTex", noTexture},
                        {"_Color", white},
                        {"_showRect", Vector4(-unlimited, -unlimited, unlimited, unlimited)},
                        {"_UIRoot", Vector4(0)}},
         .fragmentSource = uiMeshShaderSource},
        {.name = "UI/Mask",
         .queue = 3000,
         .blend = Blend::hidden,
         .showsBacks = true,
         .fragmentSource = "vec4 shade() { return vec4(1.0); }"},
        {.name = "Model/Unlit",
         .repeatsTextures = true,
         .properties = modelShaderProperties,
         .fragmentSource = unlitModelShaderSource},
        {.name = "Model/Transparent",
         .queue = 3000,
         .blend = Blend::alpha,
         .writesDepth = false,
         .showsBacks = true,
         .repeatsTextures = true,
         .properties = modelShaderProperties,
         .fragmentSource = unlitModelShaderSource},
        {.name = "Model/Glow",
         .queue = 3000,
         .blend = Blend::add,
         .writesDepth = false,
         .showsBacks = true,
         .repeatsTextures = true,
         .properties = modelShaderProperties,
         .fragmentSource = unlitModelShaderSource},
        {.name = "Model/Lit",
         .repeatsTextures = true,
         .properties = litModelShaderProperties(),
         .fragmentSource = litModelShaderSource},
        {.name = "Model/Lit transparent",
         .queue = 3000,
         .blend = Blend::alpha,
         .writesDepth = false,
         .showsBacks = true,
         .repeatsTextures = true,
         .properties = litModelShaderProperties(),
         .fragmentSource = litModelShaderSource},
        {.name = "Model/Mirror",
         .properties = {{"_MainTex", noTexture},
                        {"_Color", white},
                        {"_Reflection", 0.4f},
                        {"_ReflectionTex", noTexture},
                        {"_ReflectionMatrix", Matrix(1)}},
         .fragmentSource = mirrorShaderSource},
        {.name = "Sky",
         .queue = 1000,
         .writesDepth = false,
         .repeatsTextures = true,
         .properties = {{"_MainTex", noTexture},
                        {"_SkyColor", white},
                        {"_HorizonColor", white},
                        {"_GroundColor", white},
                        {"_EnableRotation", 0.0f},
                        {"_Rotation", 0.0f}},
         .fragmentSource = skyShaderSource},
        {.name = "Model/Planar shadow",
         .queue = 2450,
         .blend = Blend::alpha,
         .writesDepth = false,
         .showsBacks = true,
         .drawsEachPixelOnce = true,
         .properties = {{"_Color", Vector4(0, 0, 0, 0.45f)}, {"_GroundHeight", 0.0f}},
         .fragmentSource = "vec4 shade() { return vec4(fogged(_Color.rgb), _Color.a); }"},
    };
    return shaders;
}

}  // namespace engine
