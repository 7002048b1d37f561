#include "client/ui/controls/ButtonList.h"

namespace client {

void ButtonList::buildShowItem() {
    std::int32_t index = 0;
    for (const std::string& name : btnNames) {
        const auto tab =
            engine::make<TabItem>(content, name, TabItem::ClickFunction{this, &ButtonList::onClick}, layout);
        tab->setLocation(0, static_cast<float>(-index * distance));
        tab->index(index++);
        pageArr.push_back(tab);
    }
}

void ButtonList::setSelected(std::int32_t index) {
    for (std::size_t i = 0; i < pageArr.size(); ++i)
        pageArr[i]->selected(static_cast<std::int32_t>(i) == index);
    _onListClick(index);
}

void ButtonList::setDepth(std::int32_t depth) {
    DisplayObject::setDepth(depth);
    for (const auto& tab : pageArr) tab->setDepth(depth);
}

}  // namespace client
