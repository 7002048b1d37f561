#pragma once

#include "engine/core/Members.h"
#include "engine/ui/Grid.h"
#include "engine/ui/ProgressWidget.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/Widget.h"
#include "engine/ui/WidgetTween.h"

namespace engine {

consteval auto toggleMembers() {
    return Members<Toggle>()
        .field<&Toggle::mark>("mark")
        .property<bool, &Toggle::isOn, &Toggle::isOn>("isOn")
        .field<&Toggle::group>("group");
}

consteval auto progressWidgetMembers() {
    return Members<ProgressWidget>()
        .field<&ProgressWidget::back>("back")
        .field<&ProgressWidget::bar>("bar")
        .field<&ProgressWidget::knob>("knob")
        .field<&ProgressWidget::isUpward>("isUpward")
        .field<&ProgressWidget::steps>("steps")
        .property<float, &ProgressWidget::value, &ProgressWidget::value>("value");
}

consteval auto scrollBarMembers() {
    return Members<ScrollBar>().property<float, &ScrollBar::barSize, &ScrollBar::barSize>("barSize");
}

consteval auto scrollViewMembers() {
    return Members<ScrollView>().field<&ScrollView::isSideways>("isSideways");
}

consteval auto gridMembers() {
    return Members<Grid>()
        .field<&Grid::arrangement>("arrangement")
        .field<&Grid::maxChildrenPerLine>("limit")
        .field<&Grid::cellSize>("cellSize")
        .field<&Grid::sorting>("sorting");
}

consteval auto widgetTweenMembers() {
    return Members<WidgetTween>()
        .field<&WidgetTween::style>("style")
        .field<&WidgetTween::duration>("duration")
        .field<&WidgetTween::delay>("delay")
        .field<&WidgetTween::ease>("ease");
}

template <class T>
consteval auto fromAndToMembers() {
    return Members<T>().template field<&T::from>("from").template field<&T::to>("to");
}

}  // namespace engine
