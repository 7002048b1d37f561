#include "engine/render/volume/VolumePasses.h"

#include "engine/render/gl/GlDevice.h"
#include "engine/render/volume/Volume.h"

#include <glm/common.hpp>

#include <algorithm>
#include <utility>

namespace engine {
namespace {

/// The names of the values that the shaders below read.
namespace input {
const ShaderInputName picture("_MainTex"), step("_Step"), taps("_Taps"), least("_Least");
const ShaderInputName soft("_Soft"), glow("_Glow"), glowIntensity("_Glowing");
const ShaderInputName depth("_Depth"), projection("_Projection"), softness("_Softness");
const ShaderInputName vignette("_Vignette"), vignetteColour("_VignetteColour");
const ShaderInputName blurKeyword("_HAS_SOFT"), glowKeyword("_HAS_GLOW"), depthKeyword("_HAS_DEPTH"),
    vignetteKeyword("_HAS_VIGNETTE");
}  // namespace input

/// Each new pixel is the average of all that it replaces, or small lights would flicker when they move.
constexpr const char* downscaleShaderSource = R"(
vec4 shade() {
    vec3 sum = vec3(0.0);
    for (float y = 0.5; y < _Taps.y; ++y)
        for (float x = 0.5; x < _Taps.x; ++x)
            sum += sampled(_MainTex, uv + (vec2(x, y) - _Taps.xy * 0.5) * _Step.xy).rgb;
    vec3 colour = sum / (_Taps.x * _Taps.y);
    float brightness = max(max(colour.r, colour.g), colour.b);
    return vec4(colour * smoothstep(_Least - 0.2, _Least, brightness), 1.0);
}
)";

/// Blurs along one axis. Reading between two pixels mixes them, so five readings are enough for nine pixels.
constexpr const char* blurShaderSource = R"(
vec4 shade() {
    vec3 sum = sampled(_MainTex, uv).rgb * 0.22703;
    sum += (sampled(_MainTex, uv + _Step.xy * 1.38462).rgb + sampled(_MainTex, uv - _Step.xy * 1.38462).rgb) * 0.31622;
    sum += (sampled(_MainTex, uv + _Step.xy * 3.23077).rgb + sampled(_MainTex, uv - _Step.xy * 3.23077).rgb) * 0.07027;
    return vec4(sum, 1.0);
}
)";

constexpr const char* effectsShaderSource = R"(
vec4 shade() {
#ifdef _HAS_SOFT
    vec3 colour = sampled(_Soft, uv).rgb;
#else
    vec3 colour = sampled(_MainTex, uv).rgb;
#endif
#ifdef _HAS_DEPTH
    float place = sampled(_Depth, uv).r * 2.0 - 1.0;
    float distance = (place * _Projection.w - _Projection.y) / (place * _Projection.z - _Projection.x);
    colour = mix(sampled(_MainTex, uv).rgb, colour, clamp((distance - _Softness.x) * _Softness.y, 0.0, 1.0));
#endif
#ifdef _HAS_GLOW
    colour += sampled(_Glow, uv).rgb * _Glowing * (1.0 - colour);
#endif
#ifdef _HAS_VIGNETTE
    vec2 offset = (uv - _Vignette.xy) * _Vignette.z;
    float clearness = pow(clamp(1.0 - dot(offset, offset), 0.0, 1.0), _Vignette.w);
    colour *= mix(_VignetteColour.rgb, vec3(1.0), clearness);
#endif
    return vec4(colour, 1.0);
}
)";

/// Like std::clamp(), but also for NaN, which becomes `least`.
float within(float least, float value, float most) {
    return value > least ? std::min(value, most) : least;
}

}  // namespace

VolumePasses::VolumePasses()
    : downscaleShader({.name = "Volume/Reducing",
                       .properties = {{input::picture, Handle<Texture>()},
                                      {input::step, Vector4(0)},
                                      {input::taps, Vector4(1)},
                                      {input::least, 0.0f}},
                       .fragment = downscaleShaderSource}),
      blurShader({.name = "Volume/Spreading",
                  .properties = {{input::picture, Handle<Texture>()}, {input::step, Vector4(0)}},
                  .fragment = blurShaderSource}),
      finishing({.name = "Volume/Finishing",
                 .properties = {{input::picture, Handle<Texture>()},
                                {input::soft, Handle<Texture>()},
                                {input::glow, Handle<Texture>()},
                                {input::glowIntensity, 0.0f},
                                {input::depth, Handle<Texture>()},
                                {input::projection, Vector4(0)},
                                {input::softness, Vector4(0)},
                                {input::vignette, Vector4(0)},
                                {input::vignetteColour, Vector4(1)}},
                 .keywords = {"_HAS_SOFT", "_HAS_GLOW", "_HAS_DEPTH", "_HAS_VIGNETTE"},
                 .fragment = effectsShaderSource}),
      reduced(Handle<Shader>(downscaleShader)),
      blurMaterial(Handle<Shader>(blurShader)),
      finished(Handle<Shader>(finishing)),
      depth("depth", Image(1, 1)) {
    depth.hasMipmaps = false;
    finished.set(input::depth, Handle<Texture>(depth));
}

const VolumeEffect* VolumePasses::of(Kind kind) const {
    const auto& effect = effects[static_cast<std::size_t>(kind)];
    if (!effect) return nullptr;
    const auto shows = [&] {
        switch (kind) {
            case Kind::bloom: return effect->number("intensity") > 0;
            case Kind::vignette: {
                const Colour colour = effect->colour("colour");
                return effect->number("intensity") > 0 && std::min({colour.r, colour.g, colour.b}) < 1;
            }
            case Kind::blur: return effect->number("enableEffect") != 0 && effect->number("Size") > 0;
            // A blur makes everything soft anyway, so depth of field would change nothing.
            case Kind::depthOfField: return !of(Kind::blur);
        }
        return false;
    };
    return shows() ? &*effect : nullptr;
}

int VolumePasses::shown() const {
    int kinds = 0;
    for (std::size_t i = 0; i < effects.size(); ++i)
        if (of(static_cast<Kind>(i))) kinds |= 1 << i;
    return kinds;
}

bool VolumePasses::collectEffects() {
    for (auto& effect : effects) effect.reset();
    for (const Handle<Volume>& volume : Volume::all()) {
        if (!volume || !volume->profile) continue;
        for (const auto& effect : volume->profile->effects()) {
            if (!effect->isActive) continue;
            auto& sum = effects[static_cast<std::size_t>(effect->kind)];
            if (!sum) sum.emplace(effect->kind);
            sum->add(*effect);
        }
    }
    if (!of(Kind::depthOfField)) GlDevice::release(depth);
    return shown() != 0;
}

RenderTexture& VolumePasses::spread(GlDevice& device, const RenderTexture& picture, Vector2 reach,
                                    float least) {
    // For a strong blur, the picture is made smaller first: that takes less time and looks the same.
    const Vector2 reduction = glm::clamp(reach, Vector2(1), Vector2(64));
    const Vector2 size = glm::max(Vector2(picture.width(), picture.height()) / reduction, Vector2(1));
    const Vector2 pixel = glm::min(reach, Vector2(1)) / size;
    const auto take = [&] {
        return Handle(RenderTexture::take(static_cast<int>(size.x), static_cast<int>(size.y)));
    };
    const Handle<RenderTexture> one = take(), other = take();

    const RenderTexture* source = &picture;
    // To halve the size, no separate pass is needed: reading between four pixels gives their average.
    if (least > 0 || std::max(reduction.x, reduction.y) > 2) {
        const Vector2 taps = glm::max(glm::round(reduction / 2.0f), Vector2(1));
        reduced.set(input::taps, Vector4(taps, 0, 0));
        reduced.set(input::step, Vector4(1.0f / (taps * size), 0, 0));
        reduced.set(input::least, least);
        device.copy(picture, reduced, *other);
        source = other.get();
    }
    blurMaterial.set(input::step, Vector4(pixel.x, 0, 0, 0));
    device.copy(*source, blurMaterial, *one);
    blurMaterial.set(input::step, Vector4(0, pixel.y, 0, 0));
    device.copy(*one, blurMaterial, *other);
    RenderTexture::giveBack(one);
    return *other;
}

void VolumePasses::prepare(GlDevice& device, const RenderTexture& picture, const Matrix& projection) {
    const VolumeEffect* const blur = of(Kind::blur);
    if (blur) {
        const Vector2 grab(within(1, blur->number("GrabWidth"), 64),
                           within(1, blur->number("GrabHeight"), 64));
        soft = spread(device, picture, grab * within(0, blur->number("Size"), 64));
    }
    const VolumeEffect* const depthOfField = of(Kind::depthOfField);
    if (depthOfField) {
        device.copyDepth(picture, depth);
        soft = spread(device, picture, Vector2(4));
        const float start = depthOfField->number("start");
        finished.set(input::softness,
                     Vector4(start, 1 / within(0.001f, depthOfField->number("end") - start, 1e9f), 0, 0));
        finished.set(input::projection,
                     Vector4(projection[2][2], projection[3][2], projection[2][3], projection[3][3]));
    }
    if (soft) finished.set(input::soft, Handle<Texture>(soft));
    const VolumeEffect* const bloom = of(Kind::bloom);
    if (bloom) {
        glow = spread(device, picture, Vector2(8), 1);
        finished.set(input::glow, Handle<Texture>(glow));
        finished.set(input::glowIntensity, bloom->number("intensity"));
    }
    const VolumeEffect* const vignette = of(Kind::vignette);
    if (vignette) {
        const Vector4 centre = vignette->vector("centre");
        finished.set(input::vignette, Vector4(centre.x, centre.y, 3 * vignette->number("intensity"),
                                              within(0.01f, 5 * vignette->number("smoothness"), 10)));
        finished.set(input::vignetteColour, vignette->vector("colour"));
    }
    finished.keyword(input::blurKeyword, soft.get());
    finished.keyword(input::depthKeyword, depthOfField);
    finished.keyword(input::glowKeyword, bloom);
    finished.keyword(input::vignetteKeyword, vignette);
}

void VolumePasses::cover(GlDevice& device, const RenderTexture& picture) {
    device.cover(picture, finished);
    RenderTexture::giveBack(std::exchange(soft, nullptr));
    RenderTexture::giveBack(std::exchange(glow, nullptr));
}

}  // namespace engine
