#include "client/effect/TextShowEffect.h"

#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "engine/app/Clock.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>

namespace client {

TextShowEffect& TextShowEffect::instance() {
    static TextShowEffect& singleton = *new TextShowEffect;
    return singleton;
}

void TextShowEffect::addShowText(std::int64_t roleId, const engine::Vector3& showPos,
                                 const engine::Handle<engine::SceneObject>& parent, const std::string& atlas,
                                 const std::string& spriteName, const std::string& name) {
    if (GlobalVar::isFullWindow) return clear();
    if (!parent) return;
    const auto wordsSprite = engine::make<WordsSprite>(parent, atlas, spriteName, name);
    wordsSprite->setWordsSpriteScale(0);
    TextShowStruct& actorTexts = showStructDic.try_emplace(roleId, showPos).first->second;
    actorTexts.showList.push_back({engine::Clock::getInstance().realSeconds(), wordsSprite});
    FrameTimerManager::getInstance().add("frameScript", 0, {this, &TextShowEffect::frameScript});
}

void TextShowEffect::frameScript(float) {
    const double now = engine::Clock::getInstance().realSeconds();
    for (auto& [roleId, actorTexts] : showStructDic) {
        std::erase_if(actorTexts.showList, [now](const TextShowData& data) {
            const bool isOver = now - data.startTime >= SHOW_TIME;
            if (isOver) data.wordsSprite->dispose();
            return isOver;
        });
        float y = actorTexts.showPos.y + spacingY * static_cast<float>(actorTexts.showList.size());
        for (const auto& [startTime, wordsSprite] : actorTexts.showList) {
            const auto grownFraction = static_cast<float>(now - startTime) / (SHOW_TIME / 6);
            wordsSprite->setWordsSpriteScale(std::min(grownFraction, 1.0f));
            wordsSprite->setLocation(actorTexts.showPos.x, y -= spacingY, actorTexts.showPos.z);
            wordsSprite->faceCam();
        }
    }
    std::erase_if(showStructDic, [](const auto& entry) { return entry.second.showList.empty(); });
    if (showStructDic.empty()) clear();
}

void TextShowEffect::clear() {
    FrameTimerManager::getInstance().removeCallback({this, &TextShowEffect::frameScript});
    for (const auto& [roleId, actorTexts] : std::exchange(showStructDic, {}))
        for (const TextShowData& data : actorTexts.showList) data.wordsSprite->dispose();
}

}  // namespace client
