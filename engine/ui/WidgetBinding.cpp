#include "engine/render/DrawCall.h"
#include "engine/render/Material.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"
#include "engine/ui/GridTable.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Widget.h"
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
        // The size that a text would have in the style of the latest label that was given.
        .function<&textMeasure::writeLike>("writeLike")
        .function<&textMeasure::size>("textSize");
}

void bindUiRect(const script::Module& module) {
    module.bindClass<UiRect, Component>("UiRect")
        .readOnlyBy<&UiRect::above>("above")
        .readOnlyBy<&UiRect::isPanel>("isPanel")
        .property<float, &UiRect::alpha, &UiRect::alpha>("alpha")
        .readOnlyBy<&UiRect::finalAlpha>("finalAlpha")
        .method<&UiRect::parentChanged>("parentChanged");
}

void bindWidget(const script::Module& module) {
    module.bindClass<Widget, UiRect>("Widget")
        .property<int, &Widget::width, &Widget::width>("width")
        .property<int, &Widget::height, &Widget::height>("height")
        .method<&Widget::size>("size")
        .property<Pivot, &Widget::pivot, &Widget::pivot>("pivot")
        .property<int, &Widget::depth, &Widget::depth>("depth")
        .property<Colour, &Widget::colour, &Widget::colour>("colour")
        .readOnlyBy<&Widget::area>("area")
        .method<&cornersOf>("corners")
        .property<bool, &Widget::resizesCollider, &Widget::resizesCollider>("resizesCollider")
        .readOnlyBy<&Widget::material>("material")
        .readOnlyBy<&Widget::drawCall>("drawCall")
        .readOnlyBy<&Widget::panel>("panel")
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
        .property<int, &Panel::depth, &Panel::depth>("depth")
        .field<&Panel::sortingOrder>("sortingOrder")
        .field<&Panel::queueMode>("queueMode")
        .field<&Panel::startingQueue>("startingQueue")
        .field<&Panel::clipping>("clipping")
        .field<&Panel::clipRegion>("clipRegion")
        .field<&Panel::clipOffset>("clipOffset")
        .field<&Panel::clipSoftness>("clipSoftness")
        .readOnlyBy<&Panel::finalClipRegion>("finalClipRegion")
        .field<&Panel::isAnchoredByOffset>("isAnchoredByOffset")
        .field<&Panel::hasStaticWidgets>("hasStaticWidgets")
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

void bindScrollView(const script::Module& module) {
    module.bindClass<ScrollView, Component>("ScrollView");
}

void bindGridTable(const script::Module& module) {
    module.bindClass<GridTable, Component>("GridTable")
        .field<&GridTable::columns>("columns")
        .field<&GridTable::sorting>("sorting")
        .field<&GridTable::padding>("padding")
        .method<&GridTable::arrange>("arrange");
}

}  // namespace engine
