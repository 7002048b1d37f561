#include "client/ui/controls/NumberImage.h"

#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Text.h"

#include <utility>

namespace client {

void NumberImage::buildShowItem() {
    UIComponent::buildShowItem();
    if (content) name("NumberImage");
}

void NumberImage::num(const std::string& value) {
    _num = value;
    update();
}

void NumberImage::SetDimensions(std::int32_t w, std::int32_t h) {
    numW = w;
    numH = h;
}

void NumberImage::setGray(bool becomesGray) {
    UIComponent::setGray(becomesGray);
    for (const auto& sprite : list) sprite->setGray(becomesGray);
}

AtlasImage& NumberImage::getOneSprite(std::size_t i) {
    if (i >= list.size())
        list.push_back(UICreate::createUIAtlasImage(content, _atlas, _prefix + "0", 0, 0, numW, numH));
    return *list[i];
}

void NumberImage::update() {
    if (!content) return;
    std::u32string text = engine::text::toCharacters(_num);
    if (const auto minLength = static_cast<std::size_t>(_minFix); text.size() < minLength)
        text.insert(0, minLength - text.size(), U'0');
    len = static_cast<std::int32_t>(text.size());
    const std::int32_t totalW = _spaceX * len;
    const std::int32_t firstX = _align == 2 ? _spaceX / 2 - totalW / 2 : _align == 3 ? _spaceX - totalW : 0;

    for (const auto& sprite : list) sprite->setEnable(false);
    for (std::size_t i = 0; i < text.size(); ++i) {
        AtlasImage& sprite = getOneSprite(i);
        sprite.setAltas(_atlas, _prefix + engine::text::fromCharacter(text[i]));
        if (_align >= 1 && _align <= 3)
            sprite.setLocation(static_cast<float>(firstX + static_cast<std::int32_t>(i) * _spaceX), 0);
        sprite.SetDimensions(numW, numH);
        sprite.setDepth(_depth);
        sprite.setEnable(true);
    }
}

void NumberImage::doWhenReturnPool() {
    // Return only sprites that are still children of this control. When a window closes, they may return to
    // their pool before this function is called, and another control may already use them.
    for (const auto& sprite : std::exchange(list, {}))
        if (content && sprite->mainContent() && sprite->mainContent()->parent() == content.get())
            PoolManager::returnPoolObject(sprite);
    UIComponent::doWhenReturnPool();
    if (content) name("AtlasImage");
    _num = "0";
    _prefix.clear();
    _align = 1;
    _spaceX = len = _minFix = 0;
}

}  // namespace client
