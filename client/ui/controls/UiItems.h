#pragma once

#include "client/ui/controls/SimpleComponent.h"
#include "engine/math/Bounds.h"
#include "engine/ui/Panel.h"

#include <cstdint>
#include <string>

namespace client {

/// Functions for the user interface that belong to no single control. Scripts call them through LuaUtil.
namespace uiItems {

using SceneObject = engine::Handle<engine::SceneObject>;

// These three functions find an object by its name, anywhere inside "uiContainer".

SceneObject getUIItem(const std::string& name);
/// The size and position of an object as "WIDTH|HEIGHT|X|Y|Z". (X, Y) is its middle, relative to the middle
/// of the screen. If the object isn't a control, width and height are 0. If it is missing, all numbers are 0.
std::string getUIItemSize(const std::string& name);
/// Also finds controls in "3duiContainer".
void callUIItemClick(const std::string& name);

/// The vector from the control's pivot to its middle, in integers.
engine::Vector2 getPivotOffset(const SimpleComponent& control);
/// The type of a control: 2 for an AtlasImage, 8 for an Image, -1 for any other.
std::int32_t getUIType(const SimpleComponent& control);

// The next functions clip models and effects at the edges of a panel, if their shaders support it.
// CalcClipArea2() only calculates these edges: left, bottom, right and top, in world coordinates.

engine::Vector4 CalcClipArea2(const engine::Panel& panel, float dragX = 0, float dragY = 0);
/// Clips the models and effects in the panel `inner` at its edges. If `inner` scrolls inside another panel
/// `outer`, two edges of `outer` replace those of `inner`: left and right if `dragType` is 2, otherwise top
/// and bottom.
void UIMultipleClip(const SceneObject& inner, const SceneObject& outer, std::int32_t dragType);
/// `edges` contains the edges in this order: bottom, top, left, right. If `clipFlag` is 0, the object is no
/// longer clipped.
void UIMultipleObjectClip(const engine::SceneObject& object, const engine::Vector4& edges, float clipFlag);

/// The box around everything that is drawn for the object and its children, in world coordinates. The box
/// also contains the object's localPosition(), as if that were a point in the world.
engine::Bounds GetBounds(const engine::SceneObject& object);

/// An earlier fade with the same key stops. With `finishesPrevious`, it jumps to its end first.
void setFading(const std::string& key, engine::Panel& panel, float startValue, float endValue, float duration,
               bool finishesPrevious);
void removeFading(const std::string& key);

/// Converts a colour like "FF8000". Further characters are ignored. Any other text gives white.
engine::Colour colorHx16toRGB(const std::string& text);

}  // namespace uiItems
}  // namespace client
