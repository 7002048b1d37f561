#include "client/effect/TextTweenEffect.h"

#include "client/core/FrameTimerManager.h"
#include "client/effect/NumberSprite.h"
#include "client/effect/TextTweenDefine.h"
#include "client/scene/GameWorld.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Tween.h"

#include <utility>

namespace client {
namespace {

using Define = TextTweenDefine;
using engine::Vector3;

constexpr float stepSeconds = 0.01f;
constexpr float finalTextScale = 0.01f;  // 100 units of a sprite are one unit of the world

/// How texts of one TextTweenDefine::..._EFFECT_TYPE fly, in seconds and units of the world.
struct Flight {
    float begin, end;  ///< heights above the `point` of beginTween()
    float duration;
    float startScale;
    float growTime;
};

Flight flightForEffectType(std::int32_t effectType) {
    if (effectType == Define::HURT_EFFECT_TYPE)
        return {1.6f, 2.4f, Define::HURT_EFFECT_TYPE_TIME, 0.008f, 0.2f};
    return {0, 1, Define::BUFF_EFFECT_TYPE_TIME, finalTextScale, 0};
}

}  // namespace

void TextTweenEffect::beginTween(const Vector3& point, const std::shared_ptr<NumberSprite>& numberSprite,
                                 std::int32_t effectType, float aniSpeed, std::int32_t flip) {
    const Flight flight = flightForEffectType(effectType);
    if (effectType != Define::HURT_EFFECT_TYPE) engine::log::info("buildEffectType4 begin tween");
    const Vector3 mirrorScale(flip, 1, 1);
    engine::SceneObject& content = *numberSprite->mainContent();
    content.transform().localPosition(point + Vector3(0, flight.begin, 0));
    content.transform().localScale(mirrorScale * flight.startScale);

    const auto riseTween =
        engine::Tween::move(content, point + Vector3(0, flight.end, 0), flight.duration / aniSpeed);
    riseTween->onEnd = {numberSprite, &NumberSprite::returnToPool};
    if (flight.growTime > 0)
        engine::Tween::scale(content, finalTextScale, flight.growTime / aniSpeed)
            ->restart(mirrorScale * flight.startScale, mirrorScale * finalTextScale);
    proList.push_back({numberSprite, riseTween});
    // Runs also while the game is paused, because the camera may still turn then.
    FrameTimerManager::getInstance().add("onMove", stepSeconds, {this, &TextTweenEffect::onMove},
                                         {.runsWhilePaused = true});
}

void TextTweenEffect::onMove(float) {
    std::erase_if(proList, [](const HeadTextStruct& text) { return !text.riseTween->isRunning(); });
    if (proList.empty()) return destroy();
    // Each text faces the camera when its flight starts. So the texts are turned again only if the camera has
    // turned.
    const engine::Rotation cameraRotation =
        GameWorld::main_camera ? GameWorld::main_camera->transform().rotation() : engine::Rotation();
    if (std::exchange(lastCameraRotation, cameraRotation) != cameraRotation) updateFaceCam();
}

void TextTweenEffect::updateFaceCam() {
    for (const HeadTextStruct& text : proList) text.numberEff->faceCam();
}

void TextTweenEffect::destroy() {
    FrameTimerManager::getInstance().removeCallback({this, &TextTweenEffect::onMove});
    for (const HeadTextStruct& text : std::exchange(proList, {}))
        if (text.riseTween->isRunning()) text.numberEff->returnToPool();
}

}  // namespace client
