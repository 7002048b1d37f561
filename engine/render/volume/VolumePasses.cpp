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
const ShaderInputName picture("_MainTex"), sampleStep("_SampleStep"), sampleCounts("_SampleCounts"),
    minBrightness("_MinBrightness");
const ShaderInputName blurredPicture("_BlurredTex"), glowPicture("_GlowTex"), glowIntensity("_GlowIntensity");
const ShaderInputName depth("_DepthTex"), projection("_Projection"), blurRange("_BlurRange");
const ShaderInputName vignette("_Vignette"), vignetteColour("_VignetteColour");
const ShaderInputName blurKeyword("_HAS_BLUR"), glowKeyword("_HAS_GLOW"), depthKeyword("_HAS_DEPTH"),
    vignetteKeyword("_HAS_VIGNETTE");
}  // namespace input

/// Each new pixel is the average of all that it replaces, or small lights would flicker when they move.
constexpr const char* downscaleShaderSource = R"(
vec4 shade() {
    vec3 sum = vec3(0.0);
    for (float y = 0.5; y < _SampleCounts.y; ++y)
        for (float x = 0.5; x < _SampleCounts.x; ++x)
            sum += sampled(_MainTex, uv + (vec2(x, y) - _SampleCounts.xy * 0.5) * _SampleStep.xy).rgb;
    vec3 colour = sum / (_SampleCounts.x * _SampleCounts.y);
    float brightness = max(max(colour.r, colour.g), colour.b);
    return vec4(colour * smoothstep(_MinBrightness - 0.2, _MinBrightness, brightness), 1.0);
}
)";

/// Blurs along one axis. Reading between two pixels mixes them, so five readings are enough for nine pixels.
constexpr const char* blurShaderSource = R"(
vec4 shade() {
    vec3 sum = sampled(_MainTex, uv).rgb * 0.22703;
    sum += (sampled(_MainTex, uv + _SampleStep.xy * 1.38462).rgb +
            sampled(_MainTex, uv - _SampleStep.xy * 1.38462).rgb) * 0.31622;
    sum += (sampled(_MainTex, uv + _SampleStep.xy * 3.23077).rgb +
            sampled(_MainTex, uv - _SampleStep.xy * 3.23077).rgb) * 0.07027;
    return vec4(sum, 1.0);
}
)";

constexpr const char* effectsShaderSource = R"(
vec4 shade() {
#ifdef _HAS_BLUR
    vec3 colour = sampled(_BlurredTex, uv).rgb;
#else
    vec3 colour = sampled(_MainTex, uv).rgb;
#endif
#ifdef _HAS_DEPTH
    float clipDepth = sampled(_DepthTex, uv).r * 2.0 - 1.0;
    float viewDistance = (clipDepth * _Projection.w - _Projection.y) / (clipDepth * _Projection.z - _Projection.x);
    colour = mix(sampled(_MainTex, uv).rgb, colour, clamp((viewDistance - _BlurRange.x) * _BlurRange.y, 0.0, 1.0));
#endif
#ifdef _HAS_GLOW
    colour += sampled(_GlowTex, uv).rgb * _GlowIntensity * (1.0 - colour);
#endif
#ifdef _HAS_VIGNETTE
    vec2 offset = (uv - _Vignette.xy) * _Vignette.z;
    float vignetteTransparency = pow(clamp(1.0 - dot(offset, offset), 0.0, 1.0), _Vignette.w);
    colour *= mix(_VignetteColour.rgb, vec3(1.0), vignetteTransparency);
#endif
    return vec4(colour, 1.0);
}
)";

/// Like std::clamp(), but also for NaN, which becomes `lowest`.
float nanSafeClamp(float lowest, float value, float highest) {
    return value > lowest ? std::min(value, highest) : lowest;
}

}  // namespace

VolumePasses::VolumePasses()
    : downscaleShader({.name = "Volume/Reducing",
                       .properties = {{input::picture, Handle<Texture>()},
                                      {input::sampleStep, Vector4(0)},
                                      {input::sampleCounts, Vector4(1)},
                                      {input::minBrightness, 0.0f}},
                       .fragmentSource = downscaleShaderSource}),
      blurShader({.name = "Volume/Spreading",
                  .properties = {{input::picture, Handle<Texture>()}, {input::sampleStep, Vector4(0)}},
                  .fragmentSource = blurShaderSource}),
      effectsShader({.name = "Volume/Finishing",
                     .properties = {{input::picture, Handle<Texture>()},
                                    {input::blurredPicture, Handle<Texture>()},
                                    {input::glowPicture, Handle<Texture>()},
                                    {input::glowIntensity, 0.0f},
                                    {input::depth, Handle<Texture>()},
                                    {input::projection, Vector4(0)},
                                    {input::blurRange, Vector4(0)},
                                    {input::vignette, Vector4(0)},
                                    {input::vignetteColour, Vector4(1)}},
                     .keywords = {"_HAS_BLUR", "_HAS_GLOW", "_HAS_DEPTH", "_HAS_VIGNETTE"},
                     .fragmentSource = effectsShaderSource}),
      downscaleMaterial(Handle<Shader>(downscaleShader)),
      blurMaterial(Handle<Shader>(blurShader)),
      effectsMaterial(Handle<Shader>(effectsShader)),
      depthTexture("depth", Image(1, 1)) {
    depthTexture.hasMipmaps = false;
    effectsMaterial.set(input::depth, Handle<Texture>(depthTexture));
}

const VolumeEffect* VolumePasses::activeEffect(Kind kind) const {
    const auto& effect = effects[static_cast<std::size_t>(kind)];
    if (!effect) return nullptr;
    const auto hasEffect = [&] {
        switch (kind) {
            case Kind::bloom: return effect->number("intensity") > 0;
            case Kind::vignette: {
                const Colour colour = effect->colour("colour");
                return effect->number("intensity") > 0 && std::min({colour.r, colour.g, colour.b}) < 1;
            }
            case Kind::blur: return effect->number("enableEffect") != 0 && effect->number("Size") > 0;
            // A blur makes everything soft anyway, so depth of field would change nothing.
            case Kind::depthOfField: return !activeEffect(Kind::blur);
        }
        return false;
    };
    return hasEffect() ? &*effect : nullptr;
}

int VolumePasses::activeKinds() const {
    int kinds = 0;
    for (std::size_t i = 0; i < effects.size(); ++i)
        if (activeEffect(static_cast<Kind>(i))) kinds |= 1 << i;
    return kinds;
}

bool VolumePasses::collectEffects() {
    for (auto& effect : effects) effect.reset();
    for (const Handle<Volume>& volume : Volume::all()) {
        if (!volume || !volume->profile) continue;
        for (const auto& effect : volume->profile->effects()) {
            if (!effect->isActive) continue;
            auto& combinedEffect = effects[static_cast<std::size_t>(effect->kind)];
            if (!combinedEffect) combinedEffect.emplace(effect->kind);
            combinedEffect->overrideWith(*effect);
        }
    }
    if (!activeEffect(Kind::depthOfField)) GlDevice::release(depthTexture);
    return activeKinds() != 0;
}

RenderTexture& VolumePasses::blurredCopy(GlDevice& device, const RenderTexture& picture, Vector2 blurRadius,
                                         float minBrightness) {
    // For a strong blur, the picture is made smaller first: that takes less time and looks the same.
    const Vector2 reduction = glm::clamp(blurRadius, Vector2(1), Vector2(64));
    const Vector2 size = glm::max(Vector2(picture.width(), picture.height()) / reduction, Vector2(1));
    const Vector2 blurStep = glm::min(blurRadius, Vector2(1)) / size;
    const auto takeTexture = [&] {
        return Handle(RenderTexture::takeTemporary(static_cast<int>(size.x), static_cast<int>(size.y)));
    };
    const Handle<RenderTexture> intermediate = takeTexture(), blurred = takeTexture();

    const RenderTexture* source = &picture;
    // To halve the size, no separate pass is needed: reading between four pixels gives their average.
    if (minBrightness > 0 || std::max(reduction.x, reduction.y) > 2) {
        const Vector2 sampleCounts = glm::max(glm::round(reduction / 2.0f), Vector2(1));
        downscaleMaterial.set(input::sampleCounts, Vector4(sampleCounts, 0, 0));
        downscaleMaterial.set(input::sampleStep, Vector4(1.0f / (sampleCounts * size), 0, 0));
        downscaleMaterial.set(input::minBrightness, minBrightness);
        device.copy(picture, downscaleMaterial, *blurred);
        source = blurred.get();
    }
    blurMaterial.set(input::sampleStep, Vector4(blurStep.x, 0, 0, 0));
    device.copy(*source, blurMaterial, *intermediate);
    blurMaterial.set(input::sampleStep, Vector4(0, blurStep.y, 0, 0));
    device.copy(*intermediate, blurMaterial, *blurred);
    RenderTexture::giveBack(intermediate);
    return *blurred;
}

void VolumePasses::prepareEffects(GlDevice& device, const RenderTexture& picture, const Matrix& projection) {
    const VolumeEffect* const blur = activeEffect(Kind::blur);
    if (blur) {
        const Vector2 downscaleFactors(nanSafeClamp(1, blur->number("GrabWidth"), 64),
                                       nanSafeClamp(1, blur->number("GrabHeight"), 64));
        blurredPicture =
            blurredCopy(device, picture, downscaleFactors * nanSafeClamp(0, blur->number("Size"), 64));
    }
    const VolumeEffect* const depthOfField = activeEffect(Kind::depthOfField);
    if (depthOfField) {
        device.copyDepth(picture, depthTexture);
        blurredPicture = blurredCopy(device, picture, Vector2(4));
        const float start = depthOfField->number("start");
        effectsMaterial.set(
            input::blurRange,
            Vector4(start, 1 / nanSafeClamp(0.001f, depthOfField->number("end") - start, 1e9f), 0, 0));
        effectsMaterial.set(input::projection,
                            Vector4(projection[2][2], projection[3][2], projection[2][3], projection[3][3]));
    }
    if (blurredPicture) effectsMaterial.set(input::blurredPicture, Handle<Texture>(blurredPicture));
    const VolumeEffect* const bloom = activeEffect(Kind::bloom);
    if (bloom) {
        glowPicture = blurredCopy(device, picture, Vector2(8), 1);
        effectsMaterial.set(input::glowPicture, Handle<Texture>(glowPicture));
        effectsMaterial.set(input::glowIntensity, bloom->number("intensity"));
    }
    const VolumeEffect* const vignette = activeEffect(Kind::vignette);
    if (vignette) {
        const Vector4 centre = vignette->vector("centre");
        effectsMaterial.set(input::vignette,
                            Vector4(centre.x, centre.y, 3 * vignette->number("intensity"),
                                    nanSafeClamp(0.01f, 5 * vignette->number("smoothness"), 10)));
        effectsMaterial.set(input::vignetteColour, vignette->vector("colour"));
    }
    effectsMaterial.keyword(input::blurKeyword, blurredPicture.get());
    effectsMaterial.keyword(input::depthKeyword, depthOfField);
    effectsMaterial.keyword(input::glowKeyword, bloom);
    effectsMaterial.keyword(input::vignetteKeyword, vignette);
}

void VolumePasses::drawWithEffects(GlDevice& device, const RenderTexture& picture) {
    device.fillTarget(picture, effectsMaterial);
    RenderTexture::giveBack(std::exchange(blurredPicture, nullptr));
    RenderTexture::giveBack(std::exchange(glowPicture, nullptr));
}

}  // namespace engine
