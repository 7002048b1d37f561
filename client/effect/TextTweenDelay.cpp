#include "client/effect/TextTweenDelay.h"

#include "client/config/views/BuffConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/effect/NumberSprite.h"
#include "client/effect/TextTweenDefine.h"
#include "client/fight/FightPlayManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/app/Clock.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

namespace client {
namespace {

using Define = TextTweenDefine;

constexpr float tickSeconds = 0.05f;
constexpr double maxSecondsPerTick = 0.05;  // after this time, the remaining texts wait for the next tick

/// The number of the queue in which a text waits to be shown; 0 if there is none for this source.
int queueNumberOf(std::int32_t attSource) {
    switch (attSource) {
        case Define::HURT_SOURCE: return 1;
        case Define::BUFF_SOURCE:
        case Define::SKILL_SOURCE: return 2;
        default: return 0;
    }
}

}  // namespace

TextTweenDelay& TextTweenDelay::getInstance() {
    static TextTweenDelay& instance = *new TextTweenDelay;
    return instance;
}

std::int32_t TextTweenDelay::getEffCountByIdAndType(std::int64_t roleId, std::int32_t attSource) const {
    const int queueNumber = queueNumberOf(attSource);
    const auto waitsInSameQueue = [&](const TextTweenData& text) {
        return text.roleId == roleId && queueNumberOf(text.attSource) == queueNumber;
    };
    return queueNumber == 0 ? 0
                            : static_cast<std::int32_t>(std::ranges::count_if(delayList, waitsInSameQueue));
}

float TextTweenDelay::addTextTween(const TextTweenData& text) {
    if (GlobalVar::isFullWindow || FightPlayManager::instance().isCartoon()) {
        clear();
        return 0;
    }
    const float delay = Define::EFFECT_INTERVAL_TIME *
                        static_cast<float>(getEffCountByIdAndType(text.roleId, text.attSource));
    TextTweenData& waitingText = delayList.emplace_back(text);
    waitingText.delayTime = engine::Clock::getInstance().realSeconds() + delay;
    if (!(waitingText.aniSpeed > 0)) waitingText.aniSpeed = 1;
    FrameTimerManager::getInstance().add("delayTextTween", tickSeconds,
                                         {this, &TextTweenDelay::delayTextTween});
    return delay;
}

void TextTweenDelay::delayTextTween(float) {
    if (GlobalVar::isFullWindow) return clear();
    const engine::Clock& clock = engine::Clock::getInstance();
    const double tickStart = clock.realSeconds();
    for (std::size_t i = 0; i < delayList.size() && clock.realSeconds() - tickStart < maxSecondsPerTick;) {
        if (tickStart < delayList[i].delayTime) {
            ++i;
            continue;
        }
        const TextTweenData text = std::move(delayList[i]);
        delayList.erase(delayList.begin() + static_cast<std::ptrdiff_t>(i));
        showText(text);
    }
    if (delayList.empty()) clear();
}

void TextTweenDelay::showText(const TextTweenData& text) {
    const auto parent = text.parent ? text.parent : ContainerUtil::getConainer("Thing");
    if (!parent) return;
    const auto startFlight = [&](std::int32_t effectType, const auto& addSpriteParts) {
        const auto sprite = UICreate::createNumberSprite(parent);
        addSpriteParts(*sprite);
        sprite->buildNums();
        sprite->faceCam();
        textEffect.beginTween(text.showPos, sprite, effectType, text.aniSpeed, text.flip);
    };
    switch (text.attSource) {
        case Define::HURT_SOURCE:
            return startFlight(Define::HURT_EFFECT_TYPE, [&](NumberSprite& sprite) {
                sprite.addActType(text.attSource, text.type);
                // Clamped, because scripts may pass any number.
                sprite.addNum(text.type,
                              static_cast<std::int64_t>(std::min(9e18, std::abs(std::floor(text.num)))));
            });
        case Define::BUFF_SOURCE: {
            const auto buff = BuffConfigData::getBuffConfig(text.buffId);
            if (buff->flyAtlas().empty() || buff->flyIcon().empty()) return;
            return startFlight(Define::BUFF_EFFECT_TYPE, [&](NumberSprite& sprite) {
                sprite.addSkillImg(buff->flyAtlas(), buff->flyIcon());
            });
        }
        case Define::SKILL_SOURCE:
            return startFlight(Define::SKILL_EFFECT_TYPE, [&](NumberSprite& sprite) {
                sprite.addSkillImg(text.altas, text.spriteName);
            });
        default: return;
    }
}

void TextTweenDelay::clear() {
    FrameTimerManager::getInstance().removeCallback({this, &TextTweenDelay::delayTextTween});
    delayList.clear();
}

void TextTweenDelay::dispose() {
    clear();
    textEffect.destroy();
}

}  // namespace client
