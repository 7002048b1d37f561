#include "client/effect/TextShowEffect.h"

#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "engine/app/Clock.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>

namespace client {

TextShowEffect& TextShowEffect::instance() {
    static TextShowEffect& only = *new TextShowEffect;
    return only;
}

void TextShowEffect::addShowText(std::int64_t roleId, const engine::Vector3& showPos,
                                 const engine::Handle<engine::SceneObject>& parent, const std::string& altas,
                                 const std::string& spriteName, const std::string& name) {
    if (GlobalVar::isFullWindow) return clear();
    if (!parent) return;
    const auto words = engine::make<WordsSprite>(parent, altas, spriteName, name);
    words->setWordsSpriteScale(0);
    TextShowStruct& names = showStructDic.try_emplace(roleId, showPos).first->second;
    names.showList.push_back({engine::Clock::getInstance().realSeconds(), words});
    FrameTimerManager::getInstance().add("frameScript", 0, {this, &TextShowEffect::frameScript});
}

void TextShowEffect::frameScript(float) {
    const double now = engine::Clock::getInstance().realSeconds();
    for (auto& [roleId, names] : showStructDic) {
        std::erase_if(names.showList, [now](const TextShowData& data) {
            const bool isOver = now - data.startTime >= SHOW_TIME;
            if (isOver) data.wordsSprite->dispose();
            return isOver;
        });
        float y = names.showPos.y + spacingY * static_cast<float>(names.showList.size());
        for (const auto& [startTime, wordsSprite] : names.showList) {
            const auto grown = static_cast<float>(now - startTime) / (SHOW_TIME / 6);
            wordsSprite->setWordsSpriteScale(std::min(grown, 1.0f));
            wordsSprite->setLocation(names.showPos.x, y -= spacingY, names.showPos.z);
            wordsSprite->faceCam();
        }
    }
    std::erase_if(showStructDic, [](const auto& names) { return names.second.showList.empty(); });
    if (showStructDic.empty()) clear();
}

void TextShowEffect::clear() {
    FrameTimerManager::getInstance().removeCallback({this, &TextShowEffect::frameScript});
    for (const auto& [roleId, names] : std::exchange(showStructDic, {}))
        for (const TextShowData& data : names.showList) data.wordsSprite->dispose();
}

}  // namespace client
