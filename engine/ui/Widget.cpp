#include "engine/ui/Widget.h"

#include "engine/physics/BoxCollider.h"
#include "engine/ui/Panel.h"

#include <algorithm>

namespace engine {

int Widget::width() const {
    settle();
    return ownWidth;
}
int Widget::height() const {
    settle();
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
    ownPanel->items[place].depth = depth;
    ownPanel->isOrderDirty = true;
}

void Widget::colour(const Colour& colour) {
    if (colour == ownColour) return;
    ownColour = colour;
    drawAnew();
}

Rect Widget::area() const {
    const auto width = static_cast<float>(this->width()), height = static_cast<float>(this->height());
    const int code = std::clamp(static_cast<int>(ownPivot), 0, 8);
    return {-width * static_cast<float>(code % 3) / 2, -height * static_cast<float>(2 - code / 3) / 2, width,
            height};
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
    const Rect place = area();
    collider->size({place.width, place.height, 0});
    collider->centre({place.x + place.width / 2, place.y + place.height / 2, 0});
}

Handle<DrawCall> Widget::drawCall() const {
    return ownPanel ? ownPanel->items[place].call : nullptr;
}

void Widget::drawAnew() {
    if (ownPanel) ownPanel->markDirty(place);
}

void Widget::drawAtOnce() {
    drawAnew();
    Panel::layOutAll();
}

void Widget::refreshMaterial() {
    if (!ownPanel) return;
    drawAnew();
    Panel::Look look{material(), texture()};
    if (ownPanel->items[place].look == look) return;
    ownPanel->items[place].look = look;
    ownPanel->isOrderDirty = true;
}

void Widget::parentChanged() {
    UiRect::parentChanged();
    if (!isLive()) return;
    const Handle<Panel> now = Panel::nearest(object());
    if (now == ownPanel) return;
    leavePanel();
    if (now && now->isLive()) now->join(*this);
}

void Widget::onEnabled() {
    parentChanged();
}

void Widget::onMarkedDestroyed() {
    UiRect::onMarkedDestroyed();
    leavePanel();
}

void Widget::leavePanel() {
    if (ownPanel) ownPanel->leave(*this);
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
