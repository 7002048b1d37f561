#pragma once

#include "client/ui/controls/TabItem.h"
#include "engine/core/Callback.h"
#include "engine/core/Number.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A column of tabs, one of which is selected.
class ButtonList final : public DisplayObject {
public:
    static constexpr std::int32_t LEFT_SIDE = 1;  ///< mirrored tabs, at the left side of a window
    static constexpr std::int32_t RIGHT_SIDE = 2;

    /// Called with the index of the selected tab.
    using onBtnListClick = engine::Callback<void(std::int32_t)>;

    /// `distance` is the vertical distance between the middles of two neighbouring tabs.
    ButtonList(const SceneObject& parent, std::vector<std::string> btnNames, std::int32_t distance,
               const TabItem::Layout& layout)
        : DisplayObject(parent), btnNames(std::move(btnNames)), distance(distance), layout(layout) {}

    void onListClick(const onBtnListClick& fun) { _onListClick = fun; }
    /// Selects a tab, and calls the function of onListClick(). If no tab has this index, none is selected.
    void setSelected(std::int32_t index);

    /// Changes the caption of a tab.
    void setListName(std::size_t index, const std::string& name) { pageArr.at(index)->setText(name); }
    void setRedDot(std::size_t index, bool isShown) {
        if (index < pageArr.size()) pageArr[index]->isRedDot(isShown);
    }

    void selectSprite(const std::string& sprite) {
        for (const auto& tab : pageArr) tab->selectSprite(sprite);
    }
    void unselectSprite(const std::string& sprite) {
        for (const auto& tab : pageArr) tab->unselectSprite(sprite);
    }
    void setDepth(std::int32_t depth) override;

protected:
    void buildShowItem() override;

private:
    void onClick(const SceneObject& tab) { setSelected(engine::readNumber<std::int32_t>(tab->name())); }

    const std::vector<std::string> btnNames;
    const std::int32_t distance;
    const TabItem::Layout layout;
    std::vector<std::shared_ptr<TabItem>> pageArr;
    onBtnListClick _onListClick;
};

}  // namespace client
