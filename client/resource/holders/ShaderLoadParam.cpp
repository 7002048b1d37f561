#include "client/resource/holders/ShaderLoadParam.h"

#include "engine/app/Clock.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"
#include "engine/render/Shader.h"

namespace client {

void ShaderLoadParam::WarmupShaderVariants() {
    const engine::Clock& clock = engine::Clock::getInstance();
    engine::log::info("ShaderVariantsCollection start warmup {}", clock.realTime());
    int totalShaders = 0;
    int totalVariants = 0;
    for (const auto& asset : _ab->all()) {
        if (auto* const shader = dynamic_cast<engine::Shader*>(asset.get())) {
            shaders[shader->name()] = shader;
        } else if (auto* const collection = dynamic_cast<engine::ShaderVariantCollection*>(asset.get())) {
            shaderVariantCollections[collection->name()] = collection;
            collection->warmUp();
            if (collection->isWarmedUp()) {
                totalShaders += collection->shaderCount();
                totalVariants += collection->variantCount();
            } else {
                engine::log::info("shadervariant warmup failed!  {}", collection->name());
            }
        }
    }
    engine::log::info("total warmupInfo, totalShader:{}  totalVariants:{}", totalShaders, totalVariants);
    engine::log::info("ShaderVariantsCollection end warmup {}", clock.realTime());
}

}  // namespace client
