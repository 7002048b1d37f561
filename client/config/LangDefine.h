#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// Built-in texts, for the time before the language table is loaded. Main thread only.
class LangDefine {
public:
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
