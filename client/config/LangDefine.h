#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The texts that the start needs before there is a language table. Main thread only.
class LangDefine {
public:
    // Messages about files that can't be loaded or stored.
    static constexpr std::int32_t updateFailed = 14;
    static constexpr std::int32_t diskFull = 54;
    static constexpr std::int32_t diskLocked = 55;

    /// Empty for a number without a text.
    static std::string getValue(std::int32_t v);
    static void initDic();

    static inline std::unordered_map<std::int32_t, std::string> dic;
};

}  // namespace client
