#include "engine/ui/Widget.h"

#include "engine/physics/BoxCollider.h"
#include "engine/ui/Panel.h"

#include <algorithm>

namespace engine {

int Widget::width() const {
    fitToContents();
    return ownWidth;
}
int Widget::height() const {
    fitToContents();
    return ownHeight;
}

void Widget::size(int width, int height) {
    width = std::max(width, 0);
    height = std::max(height, 0);
    if (width == ownWidth && height == ownHeight) return;
    ownWidth = width;
    ownHeight = height;
    fitCollider();
    drawAnew();
}

void Widget::setStoredSize(int width, int height) const {
    if (width == ownWidth && height == ownHeight) return;
    ownWidth = width;
    ownHeight = height;
    fitCollider();
}

void Widget::pivot(Pivot pivot) {
    if (pivot == ownPivot) return;
    ownPivot = pivot;
    fitCollider();
    drawAnew();
}

void Widget::depth(int depth) {
    if (depth == ownDepth) return;
    ownDepth = depth;
    if (!ownPanel) return;
    ownPanel->items[ownIndexInPanel].depth = depth;
    ownPanel->isOrderDirty = true;
}

void Widget::colour(const Colour& colour) {
    if (colour == ownColour) return;
    ownColour = colour;
    drawAnew();
}

Rect Widget::area() const {
    const auto width = static_cast<float>(this->width()), height = static_cast<float>(this->height());
    const int pivotIndex = std::clamp(static_cast<int>(ownPivot), 0, 8);
    return {-width * static_cast<float>(pivotIndex % 3) / 2,
            -height * static_cast<float>(2 - pivotIndex / 3) / 2, width, height};
}

std::array<Vector3, 4> Widget::corners() const {
    const auto [x, y, width, height] = area();
    return {{{x, y, 0}, {x, y + height, 0}, {x + width, y + height, 0}, {x + width, y, 0}}};
}

void Widget::resizesCollider(bool resizes) {
    ownResizesCollider = resizes;
    fitCollider();
}

void Widget::fitCollider() const {
    if (!ownResizesCollider) return;
    const Handle<BoxCollider> collider = object().get<BoxCollider>();
    if (!collider) return;
    const Rect bounds = area();
    collider->size({bounds.width, bounds.height, 0});
    collider->centre({bounds.x + bounds.width / 2, bounds.y + bounds.height / 2, 0});
}

Handle<DrawCall> Widget::drawCall() const {
    return ownPanel ? ownPanel->items[ownIndexInPanel].drawCall : nullptr;
}

void Widget::drawAnew() {
    if (ownPanel) ownPanel->markDirty(ownIndexInPanel);
}

void Widget::drawAtOnce() {
    drawAnew();
    Panel::layOutAll();
}

void Widget::refreshMaterial() {
    if (!ownPanel) return;
    drawAnew();
    Panel::RenderState renderState{material(), texture()};
    if (ownPanel->items[ownIndexInPanel].renderState == renderState) return;
    ownPanel->items[ownIndexInPanel].renderState = renderState;
    ownPanel->isOrderDirty = true;
}

void Widget::parentChanged() {
    UiRect::parentChanged();
    if (!isLive()) return;
    const Handle<Panel> newPanel = Panel::nearestPanel(object());
    if (newPanel == ownPanel) return;
    leavePanel();
    if (newPanel && newPanel->isLive()) newPanel->addWidget(*this);
}

void Widget::onEnabled() {
    parentChanged();
}

void Widget::onMarkedDestroyed() {
    UiRect::onMarkedDestroyed();
    leavePanel();
}

void Widget::leavePanel() {
    if (ownPanel) ownPanel->removeWidget(*this);
}

float Widget::alphaWithoutPanel() const {
    float product = alpha();
    for (Handle<UiRect> outer = above(); outer && !outer->isPanel(); outer = outer->above())
        product *= outer->alpha();
    return product;
}

float Widget::finalAlpha() const {
    return alphaWithoutPanel() * ownColour.a * (ownPanel ? ownPanel->finalAlpha() : 1);
}

Colour Widget::colourWithoutPanelAlpha() const {
    Colour colour = ownColour;
    colour.a *= alphaWithoutPanel();
    return colour;
}

}  // namespace engine
