#pragma once

#include "client/ui/controls/UIComponent.h"
#include "engine/ui/Widget.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// Describes one control of a window. Fields that this type of control doesn't need keep their defaults.
struct UIItemStruct {
    std::int32_t type = 0;             ///< one of the constants of UIBaseSkin, like UI_BUTTON
    std::string name = {};             ///< the window and later items find the control by this name
    std::string parent = "content";    ///< the name of an earlier item; "content" is the root
    std::int32_t x = 0, y = 0, z = 0;  ///< z is only used for containers
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t depth = 0;
    std::int32_t pivot = 0;  ///< only for sprites, labels and inputs: from 1 (upper left) to 9 (lower right)
    std::string txt = {};
    std::int32_t fontsize = 20;
    std::int32_t style = 1;  ///< only for buttons and check boxes
    std::string atlas = {};
    std::string spriteName = {};
    // Only for progress bars.
    std::string bgAtals = {};
    std::string bgSpriteName = {};
    std::string barAtals = {};
    std::string barSpriteName = {};
    std::int32_t offsetWidth = 0;
    std::int32_t offsetHeight = 0;
};

/// Describes all controls of a window. Window::buildFromSkin() creates them.
class UIBaseSkin {
public:
    static constexpr std::int32_t UI_CONTAINER = 1;
    static constexpr std::int32_t UI_SPRITE = 2;
    static constexpr std::int32_t UI_LABEL = 3;
    static constexpr std::int32_t UI_CHECKBOX = 4;
    static constexpr std::int32_t UI_BUTTON = 5;
    static constexpr std::int32_t UI_COSTOM = 6;  ///< skipped: the window creates this control itself
    static constexpr std::int32_t UI_TEXTINPUT = 7;
    static constexpr std::int32_t UI_IMAGE = 8;
    static constexpr std::int32_t UI_PB = 9;

    using ControlsByName = std::unordered_map<std::string, std::shared_ptr<UIComponent>>;

    virtual ~UIBaseSkin() = default;
    virtual std::vector<UIItemStruct> getSkinList() const = 0;

    /// Creates all controls below `root`, and adds them to `skinItems` by their names. Containers
    /// are created, but not added. Throws an ArgumentError if the parent of an item is missing.
    void buildSkin(const DisplayObject::SceneObject& root, ControlsByName& skinItems) const;
    static engine::Pivot getPivot(std::int32_t code);
};

}  // namespace client
