#pragma once

#include "client/ui/controls/SimpleComponent.h"
#include "engine/math/Bounds.h"
#include "engine/ui/Panel.h"

#include <cstdint>
#include <string>

namespace client {

/// Functions for the user interface that belong to no control. Scripts call them as a part of LuaUtil.
namespace uiItems {

using SceneObject = engine::Handle<engine::SceneObject>;

// These find an object anywhere below "uiContainer" by its name.

SceneObject getUIItem(const std::string& name);
/// "WIDTH|HEIGHT|X|Y|Z" of an object, where (X, Y) is its middle, counted from the middle of the screen. If
/// it is no control, its width and height are 0. If it is missing, all numbers are 0.
std::string getUIItemSize(const std::string& name);
/// As if a finger had tapped it. Also finds objects below "3duiContainer".
void callUIItemClick(const std::string& name);

/// From the pivot to the middle, in whole units.
engine::Vector2 getPivotOffset(const SimpleComponent& control);
/// 2 for a sprite, 8 for a picture, -1 for all else.
std::int32_t getUIType(const SimpleComponent& control);

// For models and effects in a panel, which are cut off at its edges if their shaders support it. The edges
// are given in the world, as left, bottom, right and top.

engine::Vector4 CalcClipArea2(const engine::Panel& panel, float dragX = 0, float dragY = 0);
/// For what lies in `inner`, a panel that scrolls inside `outer`; with the drag type 2 it does so sideways.
void UIMultipleClip(const SceneObject& inner, const SceneObject& outer, std::int32_t dragType);
/// Here the range is bottom, top, left and right.
void UIMultipleObjectClip(const engine::SceneObject& object, const engine::Vector4& range, float clip);

/// The box around all that is drawn at the object and below, in the world, and around its localPosition().
engine::Bounds GetBounds(const engine::SceneObject& object);

/// Fades a panel. An earlier fade with the same key stops; with isKill it jumps to its end first.
void setFading(const std::string& key, engine::Panel& panel, float starValue, float endValue, float duration,
               bool isKill);
void removeFading(const std::string& key);

/// "FF8000"; white for anything else.
engine::Colour colorHx16toRGB(const std::string& text);

}  // namespace uiItems
}  // namespace client
