#pragma once

#include "client/ui/controls/SimpleComponent.h"
#include "engine/math/Bounds.h"
#include "engine/ui/Panel.h"

#include <cstdint>
#include <string>

namespace client {

/// What scripts do with the user interface beside the controls themselves. They know it as a part of LuaUtil.
namespace uiItems {

using SceneObject = engine::Handle<engine::SceneObject>;

// By name, anywhere below "uiContainer".

SceneObject getUIItem(const std::string& name);
/// "WIDTH|HEIGHT|X|Y|Z", with the place of its middle seen from the middle of the screen. What is no control
/// is 0 large, and what isn't there is all 0.
std::string getUIItemSize(const std::string& name);
/// As if a finger had tapped it.
void callUIItemClick(const std::string& name);

/// From the pivot to the middle, in whole units.
engine::Vector2 getPivotOffset(const SimpleComponent& control);
/// 2 for a sprite, 8 for a picture, -1 for all else.
std::int32_t getUIType(const SimpleComponent& control);

// Models and effects between the widgets are cut where a panel ends, if their shaders can: the sides are
// given in the world, as left, bottom, right and top.

engine::Vector4 CalcClipArea2(const engine::Panel& panel, float dragX = 0, float dragY = 0);
/// What lies in a panel that scrolls inside another one. With the drag type 2 it moves sideways.
void UIMultipleClip(const SceneObject& inner, const SceneObject& outer, std::int32_t dragType);
/// Here the range is bottom, top, left and right.
void UIMultipleObjectClip(const engine::SceneObject& object, const engine::Vector4& range, float clip);

/// Of all that is drawn there and below, in the world.
engine::Bounds GetBounds(const engine::SceneObject& object);

/// Fades a panel. There is one fade for each key; a new one stops the earlier, with isKill at its end.
void setFading(const std::string& key, engine::Panel& panel, float starValue, float endValue, float duration,
               bool isKill);
void removeFading(const std::string& key);

/// "FF8000"; white for anything else.
engine::Colour colorHx16toRGB(const std::string& text);

}  // namespace uiItems
}  // namespace client
