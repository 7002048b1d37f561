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

SceneObject findInContainer(const char* containerName, const std::string& name) {
    const auto containerObject = ContainerUtil::getConainer(containerName);
    const auto transform =
        containerObject ? ContainerUtil::findBoneTransform(containerObject->transform(), name) : nullptr;
    return transform ? SceneObject(transform->object()) : nullptr;
}

/// The control to which an object belongs. Null if the object has no control, or if that control is a part of
/// another one.
std::shared_ptr<UIComponent> controlOf(const SceneObject& object) {
    const auto poolConnect = object->get<PoolConnect>();
    return poolConnect && poolConnect->isPool
               ? std::dynamic_pointer_cast<UIComponent>(poolConnect->poolTarget)
               : nullptr;
}

/// Clips an object at `edges`: left, bottom, right, top.
void setClipEdges(const engine::SceneObject& object, const Vector4& edges, float clipFlag) {
    for (engine::Renderer& renderer : object.collect<engine::Renderer>(engine::SearchScope::liveAndHidden))
        for (const auto& material : renderer.materials()) {
            if (!material || !material->has("_isUiClip")) continue;
            material->set("_isUiClip", clipFlag);
            material->set("_MinX", edges.x);
            material->set("_MinY", edges.y);
            material->set("_MaxX", edges.z);
            material->set("_MaxY", edges.w);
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
    const Vector3 localPosition =
        ContainerUtil::getConainer("uiContainer")->transform().pointToLocal(object->transform().position());
    const Vector3 roundedPosition =
        glm::trunc(localPosition + glm::sign(localPosition) * 0.05f);  // 9.98 becomes 10, not 9
    const auto control = controlOf(object);
    const auto simpleComponent = std::dynamic_pointer_cast<SimpleComponent>(control);
    const Vector2 middle =
        Vector2(roundedPosition) + (simpleComponent ? getPivotOffset(*simpleComponent) : Vector2());
    return fmt::format("{}|{}|{}|{}|{}", control ? control->width() : 0, control ? control->height() : 0,
                       engine::toText(middle.x), engine::toText(middle.y), engine::toText(roundedPosition.z));
}

void callUIItemClick(const std::string& name) {
    SceneObject object = getUIItem(name);
    if (!object) {
        engine::log::info("callUIItemClick1, {}", name);
        object = findInContainer("3duiContainer", name);
    }
    if (!object) return engine::log::info("callUIItemClick2, {}", name);
    const auto control = controlOf(object);
    if (!control) return engine::log::info("callUIItemClick3, {}", name);
    engine::log::info("callUIItemClick4, {}", name);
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
    const float uiScale = 2 / static_cast<float>(MainWinDefine::V_height);
    const Vector4 region = panel.finalClipRegion();
    const Vector2 middle =
        Vector2(panel.transform().position()) + uiScale * (Vector2(region) + Vector2(dragX, dragY));
    const Vector2 halfSize = uiScale * Vector2(region.z, region.w) / 2.0f;
    return {middle - halfSize, middle + halfSize};
}

void UIMultipleClip(const SceneObject& inner, const SceneObject& outer, std::int32_t dragType) {
    constexpr float unlimited = std::numeric_limits<float>::max();
    const auto innerPanel = clippingPanel(inner);
    if (!innerPanel) return;
    const Vector4 innerEdges = CalcClipArea2(*innerPanel);
    Vector4 clipEdges{-unlimited, -unlimited, unlimited, unlimited};
    if (!outer) {
        clipEdges = innerEdges;
    } else if (const auto outerPanel = clippingPanel(outer)) {
        const Vector4 outerEdges = CalcClipArea2(*outerPanel);
        clipEdges = dragType == 2 ? Vector4(outerEdges.x, innerEdges.y, outerEdges.z, innerEdges.w)
                                  : Vector4(innerEdges.x, outerEdges.y, innerEdges.z, outerEdges.w);
    }
    setClipEdges(*inner, clipEdges, 1);
}

void UIMultipleObjectClip(const engine::SceneObject& object, const Vector4& edges, float clipFlag) {
    setClipEdges(object, {edges.z, edges.x, edges.w, edges.y}, clipFlag);
}

engine::Bounds GetBounds(const engine::SceneObject& object) {
    engine::Bounds bounds = engine::Bounds::around(object.transform().localPosition(), {});
    for (const engine::Renderer& renderer : object.collect<engine::Renderer>())
        bounds.grow(renderer.bounds());
    return bounds;
}

void setFading(const std::string& key, Panel& panel, float startValue, float endValue, float duration,
               bool finishesPrevious) {
    const auto previousFade = fadingDic.extract(key);
    if (previousFade && finishesPrevious) previousFade.mapped()->finish();
    if (previousFade) previousFade.mapped()->stop();
    panel.alpha(startValue);
    fadingDic[key] = engine::Tween::number(
        startValue, endValue, duration,
        [fadedPanel = engine::Handle<Panel>(panel)](float alpha) { fadedPanel->alpha(alpha); }, panel);
}

void removeFading(const std::string& key) {
    if (const auto fade = fadingDic.extract(key)) fade.mapped()->stop();
}

engine::Colour colorHx16toRGB(const std::string& text) {
    return engine::colourFromHex(std::string_view(text).substr(0, 6)).value_or(engine::Colour());
}

}  // namespace client::uiItems
