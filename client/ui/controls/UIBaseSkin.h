#pragma once

#include "client/ui/controls/UIComponent.h"
#include "engine/ui/Widget.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// One control of a skin. What its kind doesn't need is left out.
struct UIItemStruct {
    std::int32_t type = 0;             ///< see UIBaseSkin
    std::string name = {};             ///< by which others find it
    std::string parent = "content";    ///< the name of an earlier item; "content" is the root
    std::int32_t x = 0, y = 0, z = 0;  ///< z for containers only
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t depth = 0;
    std::int32_t pivot = 0;  ///< of sprites, labels and inputs: 1 is the upper left, 9 the lower right
    std::string txt = {};
    std::int32_t fontsize = 20;
    std::int32_t style = 1;  ///< of buttons and check boxes
    std::string atlas = {};
    std::string spriteName = {};
    // Of progress bars.
    std::string bgAtals = {};
    std::string bgSpriteName = {};
    std::string barAtals = {};
    std::string barSpriteName = {};
    std::int32_t offsetWidth = 0;
    std::int32_t offsetHeight = 0;
};

/// The controls of a window as data; see Window::buildFromSkin().
class UIBaseSkin {
public:
    static constexpr std::int32_t UI_CONTAINER = 1;
    static constexpr std::int32_t UI_SPRITE = 2;
    static constexpr std::int32_t UI_LABEL = 3;
    static constexpr std::int32_t UI_CHECKBOX = 4;
    static constexpr std::int32_t UI_BUTTON = 5;
    static constexpr std::int32_t UI_COSTOM = 6;  ///< nothing: the window makes it itself
    static constexpr std::int32_t UI_TEXTINPUT = 7;
    static constexpr std::int32_t UI_IMAGE = 8;
    static constexpr std::int32_t UI_PB = 9;

    using Items = std::unordered_map<std::string, std::shared_ptr<UIComponent>>;

    virtual ~UIBaseSkin() = default;
    virtual std::vector<UIItemStruct> getSkinList() const = 0;

    /// Builds all items below `root`, and adds the controls to `skinItems` by their names, but not the
    /// containers. Throws an ArgumentError if a parent is missing.
    void buildSkin(const DisplayObject::SceneObject& root, Items& skinItems) const;
    static engine::Pivot getPivot(std::int32_t code);
};

}  // namespace client
