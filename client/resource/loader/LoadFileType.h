#pragma once

#include <cstdint>

namespace client {

/// The kinds of files that LoadManager loads. The kind decides which subclass of LoadParam decodes a file,
/// and how many files are loaded at the same time. Scripts use the same names.
struct LoadFileType {
    static constexpr std::int32_t IMG = 1;
    static constexpr std::int32_t MOTOR3D = 2;  ///< a bundle of models or effects
    static constexpr std::int32_t TXT = 3;
    static constexpr std::int32_t LUA = 4;  ///< tables written in Lua
    static constexpr std::int32_t JSON = 5;
    static constexpr std::int32_t ATLAS = 6;
    static constexpr std::int32_t AUDIO = 7;
    static constexpr std::int32_t FONT = 8;
    static constexpr std::int32_t BINARY = 10;
    static constexpr std::int32_t MAP = 11;  ///< a picture of a map
    static constexpr std::int32_t FILE_LIST = 12;
    static constexpr std::int32_t CONFIG_FILE = 13;
    static constexpr std::int32_t SHADER = 15;
    static constexpr std::int32_t MATS = 16;
    static constexpr std::int32_t ZIP = 17;
    static constexpr std::int32_t IMG_SCENE = 18;
    static constexpr std::int32_t LIGHTMAP = 19;
    static constexpr std::int32_t PROFILE = 20;
    static constexpr std::int32_t CONTROLLER = 21;
    static constexpr std::int32_t ANIM = 22;
    static constexpr std::int32_t PLAYABLE = 23;
    static constexpr std::int32_t VIDEO = 24;
    static constexpr std::int32_t AB_MANIFEST = 25;
    static constexpr std::int32_t SCENE_AB = 26;
    static constexpr std::int32_t ANIMATION_CALCULUS = 27;
};

}  // namespace client
