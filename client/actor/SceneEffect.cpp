#include "client/actor/SceneEffect.h"

#include "client/resource/UrlManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/light/PlanarMirror.h"

namespace client {

std::string SceneEffect::getBodyUrl() const {
    return data() ? UrlManager::fixFileSuffix("/effects/scsEffects/" + data()->srcCid()) : "";
}

void SceneEffect::loadBodyComplete() {
    ThingPlayer::loadBodyComplete();
    const auto record = std::dynamic_pointer_cast<SceneEffectData>(data());
    if (!record || !avatar()) return;
    setEmissionColor(*record);
    if (!record->skillRelefectionInUltraSpace) handleRelfectionSkill();
    if (record->renderLayer != -1) {
        for (engine::Transform& part :
             avatar()->collect<engine::Transform>(engine::SearchScope::liveAndHidden))
            part.object().layer(record->renderLayer);
        engine::log::info(
            "{} 场景特效粒子数：{}", getBodyUrl(),
            avatar()->collect<engine::ParticleSystem>(engine::SearchScope::liveAndHidden).size());
    }
    engine::log::info("sceneeffect loaded :{} , time:{}", getBodyUrl(),
                      engine::Clock::getInstance().realTime());
}

void SceneEffect::setEmissionColor(const SceneEffectData& record) const {
    const auto renderer = record.needSetEmissionColor ? avatar()->get<engine::Renderer>() : nullptr;
    const auto material = renderer ? renderer->material() : nullptr;
    if (!material || !material->has("_EmissionColor")) return;
    const engine::Vector4 colour(record.emissionColorR, record.emissionColorG, record.emissionColorB,
                                 record.emissionColorA);
    material->set("_EmissionColor", colour / 255.0f);
}

void SceneEffect::handleRelfectionSkill() const {
    const auto floor = avatar()->find("fs_jb");
    const auto mirror = floor ? floor->get<engine::PlanarMirror>() : nullptr;
    if (!mirror) return;
    mirror->layers = 0;
    for (const char* layerName : {"Default", "guang"})
        if (const int layer = engine::layer::named(layerName); layer >= 0) mirror->layers |= 1 << layer;
}

}  // namespace client
