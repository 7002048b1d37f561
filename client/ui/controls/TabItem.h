#pragma once

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// One tab of a ButtonList: a sprite that takes the presses, a caption, and a mark for news.
class TabItem final : public DisplayObject {
public:
    using ClickFunction = SimpleComponent::ClickFunction;

    struct Look {
        std::int32_t side = 0;  ///< see ButtonList::LEFT_SIDE
        std::int32_t w = 0;     ///< if w or h is 0, the tab has its usual size
        std::int32_t h = 0;
    };

    TabItem(const SceneObject& parent, const std::string& name, const ClickFunction& onClick,
            const Look& look);

    /// The tab's place in the list. It is also the name of the object that `onClick` gets.
    void index(std::int32_t value);
    void selected(bool value);
    /// These show from the next selected() on.
    void selectSprite(const std::string& sprite) { _selectSprite = sprite; }
    void unselectSprite(const std::string& sprite) { _unselectSprite = sprite; }
    void isRedDot(bool on) { redDotIcon->setEnable(on); }
    void setText(const std::string& text) { txt->text(text); }
    void setDepth(std::int32_t depth) override;

protected:
    void buildShowItem() override;

private:
    const std::string _name;
    ClickFunction _onClick;  ///< handed on to the sprite, or list and tab would keep each other alive
    const Look look;
    std::string _selectSprite;
    std::string _unselectSprite;
    std::shared_ptr<AtlasImage> bg;
    std::shared_ptr<AtlasImage> redDotIcon;
    std::shared_ptr<TextField> txt;
};

}  // namespace client
