#include "client/lua/LuaUtilParts.h"
#include "client/ui/controls/IconText.h"
#include "client/ui/controls/UiItems.h"
#include "client/ui/windows/WindowMananger.h"

#include <optional>

namespace client {
namespace {

using engine::Vector3;
using Object = engine::SceneObject;

/// Shows a text with icons. Scripts pass the fields of IconText in a table.
void graphicsTextMixed(const engine::script::Table& table) {
    IconText iconText{.content = table.get<std::string>("content"),
                      .space = table.get<std::string>("space"),
                      .iconW = table.parse<std::int32_t>("iconW"),
                      .iconH = table.parse<std::int32_t>("iconH")};
    iconText.offsetY = table.get<std::optional<std::int32_t>>("offsetY").value_or(iconText.offsetY);
    iconText.iconScale = table.get<std::optional<float>>("iconScale").value_or(iconText.iconScale);
    const auto label = table.get<std::shared_ptr<TextField>>("text");
    if (!label) throw engine::ArgumentError("graphicsTextMixed needs a TextField as \"text\"");
    iconText.show(label);
}

}  // namespace

void bindUiItems(LuaUtilBinding& luaUtil) {
    luaUtil.function<&uiItems::getUIItem>("getUIItem")
        .function<&uiItems::getUIItemSize>("getUIItemSize")
        .function<&uiItems::callUIItemClick>("callUIItemClick")
        .function<&uiItems::getPivotOffset>("getPivotOffset")
        .function<&uiItems::getUIType>("getUIType")
        .function<&graphicsTextMixed>("graphicsTextMixed")
        .function<[](const engine::Panel& panel, std::optional<float> dragX, std::optional<float> dragY) {
            return uiItems::CalcClipArea2(panel, dragX.value_or(0), dragY.value_or(0));
        }>("CalcClipArea2")
        .function<&uiItems::UIMultipleClip>("UIMultipleClip")
        .function<&uiItems::UIMultipleObjectClip>("UIMultipleObjectClip")
        .function<&uiItems::GetBounds>("GetBounds")
        .function<&uiItems::setFading>("setFading")
        .function<&uiItems::removeFading>("removeFading")
        .function<&uiItems::colorHx16toRGB>("colorHx16toRGB")
        .function<[](const std::string&) { WindowMananger::getInstance().resortLayer(); }>(
            "updateWindowDepth")
        .function<[](const engine::Handle<engine::Tracked>& object) { return !object; }>("isNull")
        .function<[](Object& object, float x, float y, std::optional<float> z) {
            object.transform().localPosition({x, y, z.value_or(0)});
        }>("setLocalPosition")
        .function<[](Object& object, float x, float y, float z) {
            object.transform().position({x, y, z});
        }>("setPosition")
        .function<[](Object& object, float x, float y, float z) {
            object.transform().localScale({x, y, z});
        }>("setLocalScale")
        .function<[](Object& object, float x, float y, float z) {
            object.transform().localRotation(engine::Rotation::fromEuler({x, y, z}));
        }>("setLocalEulerAngles");
}

}  // namespace client
