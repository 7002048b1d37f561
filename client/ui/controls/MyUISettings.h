#pragma once

#include "engine/core/Shared.h"
#include "engine/ui/Font.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The fonts of the user interface by name. Main thread only.
class MyUISettings : public engine::Permanent {
public:
    static constexpr std::int32_t maxFontNum = 4;
    static constexpr const char* FONT_DEFAULT_NAME = "heiti_font";
    static constexpr const char* FONT_NAME1 = "gemunulibre_font";
    static constexpr const char* FONT_NAME2 = "zhongheijian_font";
    static constexpr const char* FONT_NAME3 = "aldrich_font";

    static void setFontRes(const engine::Handle<engine::Font>& font) { fontsDic[font->name()] = font; }
    /// Returns the default font if no font has this name. Before the default font is loaded, the result is
    /// null, and labels use a built-in font.
    static engine::Handle<engine::Font> getFontByName(const std::string& name) {
        for (const std::string& candidateName : {name, std::string(FONT_DEFAULT_NAME)})
            if (const auto found = fontsDic.find(candidateName); found != fontsDic.end())
                return found->second;
        return nullptr;
    }

    static std::int32_t curFontsNum() { return static_cast<std::int32_t>(fontsDic.size()); }
    static bool isAllFontLoadFinish() { return curFontsNum() >= maxFontNum; }

private:
    static inline std::unordered_map<std::string, engine::Handle<engine::Font>> fontsDic;
};

}  // namespace client
