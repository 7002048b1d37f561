#include "engine/ui/UiRect.h"

#include "engine/ui/Panel.h"

#include <algorithm>

namespace engine {

std::uint32_t UiRect::made = 0;

Handle<UiRect> UiRect::above() const {
    const bool isNearestRectDestroyed = !nearest && nearest != Handle<UiRect>();
    if (rectCountAtLastSearch == made && !isNearestRectDestroyed) return nearest;
    rectCountAtLastSearch = made;
    nearest = nullptr;
    if (!isPanel()) nearest = object().get<Panel>();
    const Handle<SceneObject> parent = object().parent();
    if (!nearest && parent) nearest = parent->getFromSelfOrParents<UiRect>();
    return nearest;
}

void UiRect::alpha(float alpha) {
    const float cut = alpha > 0 ? std::min(alpha, 1.0f) : 0;  // written so that NaN becomes 0
    if (cut == ownAlpha) return;
    ownAlpha = cut;
    if (object().childCount() == 0) return alphaChanged();
    for (UiRect& rect : object().collect<UiRect>()) rect.alphaChanged();
}

float UiRect::finalAlpha() const {
    float product = ownAlpha;
    for (Handle<UiRect> outer = above(); outer; outer = outer->above()) product *= outer->ownAlpha;
    return product;
}

void UiRect::parentChanged() {
    rectCountAtLastSearch = 0;
    alphaChanged();
}

void UiRect::onMarkedDestroyed() {
    if (ownAlpha == 1) return;
    for (UiRect& rect : object().collect<UiRect>()) rect.alphaChanged();
}

void UiRect::tellParentChanged(const SceneObject& object) {
    for (UiRect& rect : object.collect<UiRect>(Take::liveAndHidden)) rect.parentChanged();
}

}  // namespace engine
