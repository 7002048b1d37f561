#include "client/ui/controls/TabItem.h"

#include "client/config/FontConfig.h"
#include "client/ui/controls/ButtonList.h"
#include "client/ui/controls/UICreate.h"

#include <utility>

namespace client {
namespace {

constexpr const char* tabAtlas = "commonAtlas2";
constexpr const char* tabSprite = "ui_common_huibiaoti";

}  // namespace

TabItem::TabItem(const SceneObject& parent, const std::string& name, const ClickFunction& onClick,
                 const Layout& layout)
    : DisplayObject(parent),
      _name(name),
      _onClick(onClick),
      layout(layout),
      _selectSprite(tabSprite),
      _unselectSprite(tabSprite) {}

void TabItem::buildShowItem() {
    const bool hasSize = layout.w != 0 && layout.h != 0;
    bg = UICreate::createUIAtlasImage(content, tabAtlas, tabSprite, 25, 0, hasSize ? layout.w : 111,
                                      hasSize ? layout.h : 71);
    bg->type(AtlasImage::DrawType::sliced);
    bg->addClickFuntion(std::exchange(_onClick, {}));
    redDotIcon = UICreate::createUIAtlasImage(content, tabAtlas, tabSprite, 37 - bg->width() / 2,
                                              bg->height() / 2 - 5, 0, 0);
    redDotIcon->setDepth(5);
    redDotIcon->setEnable(false);
    txt = UICreate::createLabel(content, _name, 24, 0, 100, 30, 22);
    txt->pivot(engine::Pivot::centre);
    selected(false);
}

void TabItem::index(std::int32_t value) {
    bg->name(std::to_string(value));
}

void TabItem::selected(bool value) {
    bg->setAltas(tabAtlas, value ? _selectSprite : _unselectSprite);
    bg->setScale(layout.side == ButtonList::LEFT_SIDE ? -1.0f : 1.0f, 1, 1);
    txt->color(value ? FontConfig::Brown_Text : FontConfig::Brown_Text2);
}

void TabItem::setDepth(std::int32_t depth) {
    DisplayObject::setDepth(depth);
    bg->setDepth(depth);
    txt->setDepth(depth + 1);
    redDotIcon->setDepth(depth + 2);
}

}  // namespace client
