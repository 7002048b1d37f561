#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <array>
#include <string_view>

namespace client {

/// Standard colours for texts. Each colour also exists as a string for mark-up: Red_Text_str in brackets,
/// "[f42a2a]", colours the text after it.
namespace FontConfig {

constexpr engine::Colour colourFromRgb(int red, int green, int blue) {
    return {static_cast<float>(red) / 255, static_cast<float>(green) / 255, static_cast<float>(blue) / 255};
}

inline constexpr engine::Colour Black_Text = colourFromRgb(0, 0, 0);
inline constexpr engine::Colour Black_Text2 = colourFromRgb(30, 30, 30);
inline constexpr engine::Colour Yellow_Text = colourFromRgb(255, 255, 0);
inline constexpr engine::Colour White_Text = colourFromRgb(255, 255, 255);
inline constexpr engine::Colour Gray_Text = {0.5f, 0.5f, 0.5f};
inline constexpr engine::Colour Blue_Text = colourFromRgb(85, 210, 255);
inline constexpr engine::Colour Blue_Text2 = colourFromRgb(0, 142, 140);
inline constexpr engine::Colour Red_Text = colourFromRgb(244, 42, 42);
inline constexpr engine::Colour Green_Text = colourFromRgb(24, 200, 40);
inline constexpr engine::Colour Brown_Text = colourFromRgb(255, 235, 196);
inline constexpr engine::Colour Brown_Text2 = colourFromRgb(114, 76, 61);
inline constexpr engine::Colour Purple_Text = colourFromRgb(217, 0, 214);
inline constexpr engine::Colour Orange_Text = colourFromRgb(237, 151, 0);

inline constexpr std::string_view Black_Text_str = "000000";
inline constexpr std::string_view Black_Text2_str = "514947";  // intentionally lighter than Black_Text2
inline constexpr std::string_view Yellow_Text_str = "FFFF00";
inline constexpr std::string_view White_Text_str = "FFFFFF";
inline constexpr std::string_view Gray_Text_str = "808080";
inline constexpr std::string_view Blue_Text_str = "55D2FF";
inline constexpr std::string_view Blue_Text2_str = "008E8C";
inline constexpr std::string_view Red_Text_str = "f42a2a";
inline constexpr std::string_view Green_Text_str = "18c828";
inline constexpr std::string_view Brown_Text_str = "FFEBC4";
inline constexpr std::string_view Brown_Text2_str = "724A3D";
inline constexpr std::string_view Purple_Text_str = "d900d6";
inline constexpr std::string_view Orange_Text_str = "ed9700";

/// The colours for items, by the item's grade from 0 to 12.
inline constexpr std::array PROP_COLORS = {White_Text, Green_Text, Blue_Text2, Purple_Text, Orange_Text,
                                           Red_Text,   Red_Text,   Red_Text,   Red_Text,    Red_Text,
                                           Red_Text,   Red_Text,   Red_Text};
inline constexpr std::array PROP_COLORS_STR = {
    White_Text_str, Green_Text_str, Blue_Text2_str, Purple_Text_str, Orange_Text_str,
    Red_Text_str,   Red_Text_str,   Red_Text_str,   Red_Text_str,    Red_Text_str,
    Red_Text_str,   Red_Text_str,   Red_Text_str};

inline constexpr engine::Colour itemnameColor = colourFromRgb(6, 50, 33);
inline constexpr engine::Colour moneyColor = {1, 1, 0};

inline constexpr engine::Vector3 normal_size = {20, 20, 1};
inline constexpr engine::Vector2 stroke_0 = {0.8f, 0.8f};
inline constexpr engine::Vector2 stroke_1 = {1, 1};
inline constexpr engine::Vector2 stroke_2 = {2.5f, 2.5f};

}  // namespace FontConfig
}  // namespace client
