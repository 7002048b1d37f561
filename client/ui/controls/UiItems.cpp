#include "client/ui/controls/UiItems.h"

#include "client/core/ContainerUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/PoolConnect.h"
#include "client/ui/windows/MainWinDefine.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "engine/tween/Tween.h"

#include <limits>
#include <unordered_map>

namespace client::uiItems {
namespace {

using engine::Panel;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

std::unordered_map<std::string, std::shared_ptr<engine::Tween>> fadingDic;

SceneObject findInContainer(const char* container, const std::string& name) {
    const auto top = ContainerUtil::getConainer(container);
    const auto found = top ? ContainerUtil::findBoneTransform(top->transform(), name) : nullptr;
    return found ? SceneObject(found->object()) : nullptr;
}

/// The control to which an object belongs. Null if the object has no control, or if that control is a part of
/// another one.
std::shared_ptr<UIComponent> controlOf(const SceneObject& object) {
    const auto link = object->get<PoolConnect>();
    return link && link->isPool ? std::dynamic_pointer_cast<UIComponent>(link->poolTarget) : nullptr;
}

/// Clips an object at the edges `sides`: left, bottom, right, top.
void clip(const engine::SceneObject& object, const Vector4& sides, float value) {
    for (engine::Renderer& renderer : object.collect<engine::Renderer>(engine::Take::liveAndHidden))
        for (const auto& material : renderer.materials()) {
            if (!material || !material->has("_isUiClip")) continue;
            material->set("_isUiClip", value);
            material->set("_MinX", sides.x);
            material->set("_MinY", sides.y);
            material->set("_MaxX", sides.z);
            material->set("_MaxY", sides.w);
        }
}

engine::Handle<Panel> clippingPanel(const SceneObject& object) {
    const auto panel = object ? object->get<Panel>() : nullptr;
    return panel && panel->clipping == Panel::Clipping::soft ? panel : nullptr;
}

}  // namespace

SceneObject getUIItem(const std::string& name) {
    return findInContainer("uiContainer", name);
}

std::string getUIItemSize(const std::string& name) {
    const SceneObject object = getUIItem(name);
    if (!object) return "0|0|0|0|0";
    const Vector3 seen =
        ContainerUtil::getConainer("uiContainer")->transform().pointToLocal(object->transform().position());
    const Vector3 place = glm::trunc(seen + glm::sign(seen) * 0.05f);  // 9.98 becomes 10, not 9
    const auto control = controlOf(object);
    const auto simple = std::dynamic_pointer_cast<SimpleComponent>(control);
    const Vector2 middle = Vector2(place) + (simple ? getPivotOffset(*simple) : Vector2());
    return fmt::format("{}|{}|{}|{}|{}", control ? control->width() : 0, control ? control->height() : 0,
                       engine::toText(middle.x), engine::toText(middle.y), engine::toText(place.z));
}

void callUIItemClick(const std::string& name) {
    SceneObject object = getUIItem(name);
    if (!object) {
        engine::log::plain("callUIItemClick1, {}", name);
        object = findInContainer("3duiContainer", name);
    }
    if (!object) return engine::log::plain("callUIItemClick2, {}", name);
    const auto control = controlOf(object);
    if (!control) return engine::log::plain("callUIItemClick3, {}", name);
    engine::log::plain("callUIItemClick4, {}", name);
    control->callUIItemClick();
}

Vector2 getPivotOffset(const SimpleComponent& control) {
    return offsetToCentre(control.pivot(), {control.width(), control.height()});
}

std::int32_t getUIType(const SimpleComponent& control) {
    if (!control.widget) return -1;
    if (typeid(control) == typeid(AtlasImage)) return 2;
    return typeid(control) == typeid(Image) ? 8 : -1;
}

Vector4 CalcClipArea2(const Panel& panel, float dragX, float dragY) {
    const float unit = 2 / static_cast<float>(MainWinDefine::V_height);
    const Vector4 region = panel.finalClipRegion();
    const Vector2 middle =
        Vector2(panel.transform().position()) + unit * (Vector2(region) + Vector2(dragX, dragY));
    const Vector2 half = unit * Vector2(region.z, region.w) / 2.0f;
    return {middle - half, middle + half};
}

void UIMultipleClip(const SceneObject& inner, const SceneObject& outer, std::int32_t dragType) {
    constexpr float far = std::numeric_limits<float>::max();
    const auto innerPanel = clippingPanel(inner);
    if (!innerPanel) return;
    const Vector4 own = CalcClipArea2(*innerPanel);
    Vector4 sides{-far, -far, far, far};
    if (!outer) {
        sides = own;
    } else if (const auto outerPanel = clippingPanel(outer)) {
        const Vector4 around = CalcClipArea2(*outerPanel);
        sides = dragType == 2 ? Vector4(around.x, own.y, around.z, own.w)
                              : Vector4(own.x, around.y, own.z, around.w);
    }
    clip(*inner, sides, 1);
}

void UIMultipleObjectClip(const engine::SceneObject& object, const Vector4& range, float value) {
    clip(object, {range.z, range.x, range.w, range.y}, value);
}

engine::Bounds GetBounds(const engine::SceneObject& object) {
    engine::Bounds bounds = engine::Bounds::around(object.transform().localPosition(), {});
    for (const engine::Renderer& renderer : object.collect<engine::Renderer>())
        bounds.grow(renderer.bounds());
    return bounds;
}

void setFading(const std::string& key, Panel& panel, float starValue, float endValue, float duration,
               bool isKill) {
    const auto earlier = fadingDic.extract(key);
    if (earlier && isKill) earlier.mapped()->finish();
    if (earlier) earlier.mapped()->stop();
    panel.alpha(starValue);
    fadingDic[key] = engine::Tween::number(
        starValue, endValue, duration,
        [faded = engine::Handle<Panel>(panel)](float alpha) { faded->alpha(alpha); }, panel);
}

void removeFading(const std::string& key) {
    if (const auto fade = fadingDic.extract(key)) fade.mapped()->stop();
}

engine::Colour colorHx16toRGB(const std::string& text) {
    return engine::colourFromHex(std::string_view(text).substr(0, 6)).value_or(engine::Colour());
}

}  // namespace client::uiItems
