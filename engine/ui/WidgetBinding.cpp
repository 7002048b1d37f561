#include "engine/render/DrawCall.h"
#include "engine/render/Material.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"
#include "engine/ui/Label.h"
#include "engine/ui/WidgetMembers.h"
#include "engine/ui/text/TextMeasure.h"

namespace engine {
namespace {

class WidgetTools {};

std::vector<Vector3> cornersOf(const Widget& widget) {
    const auto corners = widget.corners();
    return {corners.begin(), corners.end()};
}

}  // namespace

void bindWidgetTools(const script::Module& module) {
    module.bindClass<WidgetTools>("WidgetTools")
        .function<&UiRect::tellParentChanged>("tellParentChanged")
        // textSize() measures a text in the style of the label that was last passed to writeLike().
        .function<&textMeasure::writeLike>("writeLike")
        .function<&textMeasure::size>("textSize");
}

void bindUiRect(const script::Module& module) {
    module.bindClass<UiRect, Component>("UiRect")
        .members(uiRectMembers())
        .getter<&UiRect::above>("above")
        .getter<&UiRect::isPanel>("isPanel")
        .getter<&UiRect::finalAlpha>("finalAlpha")
        .method<&UiRect::parentChanged>("parentChanged");
}

void bindWidget(const script::Module& module) {
    module.bindClass<Widget, UiRect>("Widget")
        .members(widgetMembers())
        .method<&Widget::size>("size")
        .getter<&Widget::area>("area")
        .method<&cornersOf>("corners")
        .getter<&Widget::material>("material")
        .getter<&Widget::drawCall>("drawCall")
        .getter<&Widget::panel>("panel")
        .method<&Widget::drawAnew>("drawAnew")
        .method<&Widget::drawAtOnce>("drawAtOnce");
}

void bindPivot(const script::Module& module) {
    module.bindEnumeration<Pivot>("Pivot")
        .value("upperLeft", Pivot::upperLeft)
        .value("top", Pivot::top)
        .value("upperRight", Pivot::upperRight)
        .value("left", Pivot::left)
        .value("centre", Pivot::centre)
        .value("right", Pivot::right)
        .value("lowerLeft", Pivot::lowerLeft)
        .value("bottom", Pivot::bottom)
        .value("lowerRight", Pivot::lowerRight);
}

void bindPanel(const script::Module& module) {
    module.bindClass<Panel, UiRect>("Panel")
        .members(panelMembers())
        .getter<&Panel::finalClipRegion>("finalClipRegion")
        .method<&Panel::shows>("shows");
}

void bindPanelQueueMode(const script::Module& module) {
    module.bindEnumeration<Panel::QueueMode>("QueueMode")
        .value("automatic", Panel::QueueMode::automatic)
        .value("startAt", Panel::QueueMode::startAt);
}

void bindClipping(const script::Module& module) {
    module.bindEnumeration<Panel::Clipping>("Clipping")
        .value("none", Panel::Clipping::none)
        .value("soft", Panel::Clipping::soft);
}

void bindGridTable(const script::Module& module) {
    module.bindClass<GridTable, WidgetContainer>("GridTable")
        .members(gridTableMembers())
        .method<&GridTable::arrange>("arrange");
}

}  // namespace engine
