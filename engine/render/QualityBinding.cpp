#include "engine/render/Quality.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindQuality(const script::Module& module) {
    module.bindClass<Quality>("Quality")
        .function<&Quality::getInstance>("getInstance")
        .field<&Quality::samplesPerPixel>("samplesPerPixel")
        .field<&Quality::verticalSync>("verticalSync")
        .field<&Quality::shaderLevel>("shaderLevel")
        .field<&Quality::level>("level")
        .field<&Quality::antiAliasing>("antiAliasing")
        .field<&Quality::uploadMilliseconds>("uploadMilliseconds")
        .field<&Quality::uploadMegabytes>("uploadMegabytes")
        .field<&Quality::shadows>("shadows")
        .field<&Quality::shadowResolution>("shadowResolution")
        .field<&Quality::shadowMask>("shadowMask")
        .field<&Quality::anisotropicFiltering>("anisotropicFiltering")
        .field<&Quality::skinWeights>("skinWeights")
        .field<&Quality::renderScale>("renderScale")
        .field<&Quality::shadowDistance>("shadowDistance")
        .field<&Quality::shadowCascades>("shadowCascades")
        .field<&Quality::wantsDepthTexture>("wantsDepthTexture")
        .field<&Quality::wantsOpaqueTexture>("wantsOpaqueTexture")
        .field<&Quality::usesDynamicBatching>("batchesMoving");
}

void bindShadowQuality(const script::Module& module) {
    module.bindEnumeration<ShadowQuality>("ShadowQuality")
        .value("none", ShadowQuality::none)
        .value("hard", ShadowQuality::hard)
        .value("soft", ShadowQuality::soft);
}

void bindShadowResolution(const script::Module& module) {
    module.bindEnumeration<ShadowResolution>("ShadowResolution")
        .value("low", ShadowResolution::low)
        .value("medium", ShadowResolution::medium)
        .value("high", ShadowResolution::high)
        .value("highest", ShadowResolution::highest);
}

void bindShadowMaskMode(const script::Module& module) {
    module.bindEnumeration<ShadowMaskMode>("ShadowMaskMode")
        .value("always", ShadowMaskMode::always)
        .value("far", ShadowMaskMode::far);
}

void bindAnisotropicFiltering(const script::Module& module) {
    module.bindEnumeration<AnisotropicFiltering>("AnisotropicFiltering")
        .value("off", AnisotropicFiltering::off)
        .value("on", AnisotropicFiltering::on)
        .value("always", AnisotropicFiltering::always);
}

void bindSkinWeights(const script::Module& module) {
    module.bindEnumeration<SkinWeights>("SkinWeights")
        .value("one", SkinWeights::one)
        .value("two", SkinWeights::two)
        .value("four", SkinWeights::four);
}

}  // namespace engine
