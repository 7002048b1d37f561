#pragma once

#include "engine/core/Members.h"
#include "engine/ui/GridTable.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

namespace engine {

consteval auto uiRectMembers() {
    return Members<UiRect>().property<float, &UiRect::alpha, &UiRect::alpha>("alpha");
}

consteval auto panelMembers() {
    return Members<Panel>()
        .property<int, &Panel::depth, &Panel::depth>("depth")
        .field<&Panel::sortingOrder>("sortingOrder")
        .field<&Panel::queueMode>("queueMode")
        .field<&Panel::startingQueue>("startingQueue")
        .field<&Panel::clipping>("clipping")
        .field<&Panel::clipRegion>("clipRegion")
        .field<&Panel::clipOffset>("clipOffset")
        .field<&Panel::clipSoftness>("clipSoftness")
        .field<&Panel::isAnchoredByOffset>("isAnchoredByOffset")
        .field<&Panel::hasStaticWidgets>("hasStaticWidgets");
}

consteval auto widgetMembers() {
    return Members<Widget>()
        .property<Pivot, &Widget::pivot, &Widget::pivot>("pivot")
        .property<int, &Widget::width, &Widget::width>("width")
        .property<int, &Widget::height, &Widget::height>("height")
        .property<int, &Widget::depth, &Widget::depth>("depth")
        .property<Colour, &Widget::colour, &Widget::colour>("colour")
        .property<bool, &Widget::resizesCollider, &Widget::resizesCollider>("resizesCollider");
}

consteval auto gridTableMembers() {
    return Members<GridTable>()
        .field<&GridTable::columns>("columns")
        .field<&GridTable::sorting>("sorting")
        .field<&GridTable::padding>("padding");
}

}  // namespace engine
