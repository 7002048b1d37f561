#include "client/effect/NumberSprite.h"

#include "client/core/GlobalVar.h"
#include "client/effect/FlyNumSprite.h"
#include "client/effect/TextTweenDefine.h"
#include "client/scene/GameWorld.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

using Define = TextTweenDefine;

constexpr std::int32_t glyphOverlap = 5;
constexpr std::int32_t labelFontSize = 24;

/// The sprites for one TextTweenDefine::FLY_TYPE_..., which is the index in glyphSpriteNames.
struct GlyphSpriteNames {
    const char* label;
    const char* sign;
    const char* digits;  ///< the sprite's name without the digit at its end
};
constexpr GlyphSpriteNames glyphSpriteNames[]{
    {"", Define::num_hurt_subStr, Define::num_hurt_preStr},
    {Define::img_pre_cri, "", Define::num_cri_preStr},
    {"", "Battle_fonts_purple_minus", Define::num_debuff_preStr},
    {"", Define::num_renew_addStr, Define::num_renew_preStr},
    {"", "Battle_fonts_orange_minus", Define::num_restrain_preStr},
    {Define::img_pre_absorption, Define::num_absorption_preStr, Define::num_absorption_preStr},
    {Define::img_pre_shield, Define::num_shield_addStr, Define::num_shield_preStr},
    {Define::img_pre_shield, Define::num_shield_subStr, Define::num_shield_preStr},
    {"", Define::num_magic_hurt_subStr, Define::num_magic_hurt_preStr},
};

const GlyphSpriteNames* glyphSpriteNamesOf(std::int32_t type) {
    return type >= 0 && type < std::ssize(glyphSpriteNames) ? &glyphSpriteNames[type] : nullptr;
}

}  // namespace

NumberSprite::NumberSprite(const SceneObject& parent) : UIComponent(parent) {
    setInUse(true);
}

void NumberSprite::buildShowItem() {
    UIComponent::buildShowItem();
    if (content) name("NumberSprite");
    setDepth(Define::FLY_TEXT_DEPTH);
    faceCam();
}

void NumberSprite::addActType(std::int32_t attSource, std::int32_t type) {
    const GlyphSpriteNames* glyphs = glyphSpriteNamesOf(type);
    if (!glyphs || attSource != Define::HURT_SOURCE) return;
    addSkillImg(Define::altas_name, glyphs->label);
    addSkillImg(Define::altas_name, glyphs->sign);
}

void NumberSprite::addNum(std::int32_t type, std::int64_t number) {
    if (const GlyphSpriteNames* glyphs = glyphSpriteNamesOf(type))
        for (const char digit : std::to_string(number))
            addSkillImg(Define::altas_name, glyphs->digits + std::string(1, digit));
}

void NumberSprite::addSkillImg(const std::string& atlas, const std::string& spriteName) {
    if (!atlas.empty() && !spriteName.empty()) contents.push_back({atlas, spriteName, {}});
}

void NumberSprite::addSkillContent(const std::string& text) {
    if (!text.empty()) contents.push_back({{}, {}, text});
}

void NumberSprite::buildNums() {
    bool hasText = false;
    for (const NumStruct& entry : std::exchange(contents, {})) {
        if (entry.content.empty()) {
            const auto glyph = UICreate::createFlyNumSp(content, entry.atlas, entry.spiteName, 0, 0, 0, 0);
            // The width is 0 until the atlas with this sprite is loaded.
            if (glyph->width() == 0) glyph->addLoadCompleteFun({this, &NumberSprite::onSpriteLoaded});
            parts.push_back({glyph, glyphOverlap});
        } else {
            const auto label = UICreate::createLabel(content, entry.content, 0, 0, 100, 30, labelFontSize);
            label->overflowMethod(engine::Label::Overflow::resizeFreely);
            parts.push_back({label, 0});
            hasText = true;
        }
        parts.back().control->pivot(engine::Pivot::left);
        parts.back().control->setDepth(depth());
    }
    if (hasText && !bg) {
        bg = UICreate::createUIAtlasImage(content, "commonAtlas2", "ui_common_huibiaoti", 0, 0, 1, 1);
        bg->setDepth(depth() - 1);
    }
    arrangeParts();
}

void NumberSprite::onSpriteLoaded(const SceneObject& /*sprite*/) {
    arrangeParts();
}

void NumberSprite::arrangeParts() {
    std::int32_t numWidth = 0, height = 0;
    for (const Part& part : parts) {
        numWidth += part.visibleWidth();
        height = std::max(height, part.control->height());
    }
    std::int32_t x = -numWidth / 2;
    for (const Part& part : parts) {
        part.control->setLocation(static_cast<float>(x), 0);
        x += part.visibleWidth();
    }
    if (bg) bg->SetDimensions(numWidth + 8, height + 4);
}

void NumberSprite::faceCam() {
    if (content && GameWorld::main_camera)
        content->transform().rotation(GameWorld::main_camera->transform().rotation());
}

void NumberSprite::returnToPool() {
    PoolManager::returnPoolObject(std::static_pointer_cast<NumberSprite>(shared_from_this()));
}

/// Counts the number sprites in use, for the pool's statistics.
void NumberSprite::setInUse(bool value) {
    if (std::exchange(isInUse, value) != value) GlobalVar::NumberSpriteCreateTimes += value ? 1 : -1;
}

void NumberSprite::doWhenGetOutPool() {
    UIComponent::doWhenGetOutPool();
    setDepth(Define::FLY_TEXT_DEPTH);
    faceCam();
    setInUse(true);
}

void NumberSprite::doWhenReturnPool() {
    // The parts are returned to their pools first, because UIComponent::doWhenReturnPool() destroys all parts
    // that this sprite still has. At the end of a scene, the parts may be destroyed already.
    contents.clear();
    for (const Part& part : std::exchange(parts, {}))
        if (part.control->mainContent()) PoolManager::returnPoolObject(part.control);
    if (const auto background = std::exchange(bg, nullptr); background && background->mainContent())
        PoolManager::returnPoolObject(background);
    UIComponent::doWhenReturnPool();
    setInUse(false);
}

}  // namespace client
