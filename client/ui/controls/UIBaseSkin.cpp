#include "client/ui/controls/UIBaseSkin.h"

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/CheckBox.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/ProgressBar.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Error.h"

namespace client {
namespace {

/// Creates the control that `item` describes. Null if its type has no control, like UI_COSTOM.
std::shared_ptr<UIComponent> makeControl(UICreate::Parent parent, const UIItemStruct& item) {
    const auto& [x, y, w, h] = std::tie(item.x, item.y, item.width, item.height);
    const auto withPivot = [&](const auto& control) -> std::shared_ptr<UIComponent> {
        control->pivot(UIBaseSkin::getPivot(item.pivot));
        return control;
    };
    const auto withStyle = [&](const auto& control) -> std::shared_ptr<UIComponent> {
        control->setStyle(item.style);
        return control;
    };
    switch (item.type) {
        case UIBaseSkin::UI_SPRITE:
            return withPivot(UICreate::createUIAtlasImage(parent, item.atlas, item.spriteName, x, y, w, h));
        case UIBaseSkin::UI_LABEL:
            return withPivot(UICreate::createLabel(parent, item.txt, x, y, w, h, item.fontsize));
        case UIBaseSkin::UI_TEXTINPUT:
            return withPivot(UICreate::createInput(parent, item.txt, x, y, w, h, item.fontsize));
        case UIBaseSkin::UI_CHECKBOX:
            return withStyle(UICreate::createCheckBox(parent, item.txt, x, y, w, h));
        case UIBaseSkin::UI_BUTTON: return withStyle(UICreate::createButton(parent, item.txt, x, y, w, h));
        case UIBaseSkin::UI_IMAGE: return UICreate::createImage(parent, "", x, y, w, h);
        case UIBaseSkin::UI_PB: {
            const auto bar = UICreate::createProgressBar(parent, item.bgAtals, item.bgSpriteName,
                                                         item.barAtals, item.barSpriteName, x, y, w, h);
            bar->setBarOffset(item.offsetWidth, item.offsetHeight);
            return bar;
        }
        default: return nullptr;
    }
}

}  // namespace

void UIBaseSkin::buildSkin(const DisplayObject::SceneObject& root, ControlsByName& skinItems) const {
    std::unordered_map<std::string, DisplayObject::SceneObject> objects{{"content", root}};
    for (const UIItemStruct& item : getSkinList()) {
        const auto parent = objects.find(item.parent);
        if (parent == objects.end())
            throw engine::ArgumentError("\"{}\" lies in \"{}\", which isn't there", item.name, item.parent);
        if (item.type == UI_CONTAINER) {
            engine::SceneObject& container =
                UICreate::createHolon(parent->second, static_cast<float>(item.x), static_cast<float>(item.y),
                                      static_cast<float>(item.z));
            container.name(item.name);
            objects.insert_or_assign(item.name, container);
        } else if (const auto control = makeControl(parent->second, item)) {
            control->setDepth(item.depth);
            objects.insert_or_assign(item.name, control->mainContent());
            skinItems.insert_or_assign(item.name, control);
        }
    }
}

engine::Pivot UIBaseSkin::getPivot(std::int32_t code) {
    return code >= 1 && code <= 9 ? static_cast<engine::Pivot>(code - 1) : engine::Pivot::left;
}

}  // namespace client
