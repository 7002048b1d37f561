#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// Built-in texts, for the time before the language table is loaded. Main thread only.
class LangDefine {
public:
    // Numbers of texts that are shown in several places.
    static constexpr std::int32_t confirmTextId = 1;
    static constexpr std::int32_t cancelTextId = 2;
    static constexpr std::int32_t updateProgressTextId = 12;
    static constexpr std::int32_t serverListFailedTextId = 16;
    static constexpr std::int32_t messageTitleTextId = 21;
    // Numbers of the messages that are shown if a file can't be loaded or stored.
    static constexpr std::int32_t updateFailedTextId = 14;
    static constexpr std::int32_t diskFullTextId = 54;
    static constexpr std::int32_t diskNotWritableTextId = 55;

    /// The text with the number `textId`, or an empty text if there is none.
    static std::string getValue(std::int32_t textId);
    static void initDic();

    static inline std::unordered_map<std::int32_t, std::string> dic;
};

}  // namespace client
