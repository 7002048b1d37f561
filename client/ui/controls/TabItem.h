#pragma once

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// One tab of a ButtonList: a background that can be pressed, a caption, and a marker for news. The marker
/// always shows the default sprite of the background.
class TabItem final : public DisplayObject {
public:
    using ClickFunction = SimpleComponent::ClickFunction;

    struct Layout {
        std::int32_t side = 0;  ///< see ButtonList::LEFT_SIDE
        std::int32_t w = 0;     ///< if w or h is 0, the tab has its default size
        std::int32_t h = 0;
    };

    TabItem(const SceneObject& parent, const std::string& name, const ClickFunction& onClick,
            const Layout& layout);

    /// Sets the tab's index in the list. The scene object that `onClick` gets has this index as its name.
    void index(std::int32_t value);
    void selected(bool value);
    /// These two sprites are shown after the next call of selected().
    void selectSprite(const std::string& sprite) { _selectSprite = sprite; }
    void unselectSprite(const std::string& sprite) { _unselectSprite = sprite; }
    void isRedDot(bool isShown) { redDotIcon->setEnable(isShown); }
    void setText(const std::string& text) { txt->text(text); }
    void setDepth(std::int32_t depth) override;

protected:
    void buildShowItem() override;

private:
    const std::string _name;
    /// buildShowItem() moves this function to `bg`. If the tab kept it, the tab and its list would keep each
    /// other alive.
    ClickFunction _onClick;
    const Layout layout;
    std::string _selectSprite;
    std::string _unselectSprite;
    std::shared_ptr<AtlasImage> bg;
    std::shared_ptr<AtlasImage> redDotIcon;
    std::shared_ptr<TextField> txt;
};

}  // namespace client
