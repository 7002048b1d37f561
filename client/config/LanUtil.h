#pragma once

#include "client/config/tables/LangConfigData.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// Every text that the player sees has a number; this turns numbers into texts and fills their placeholders.
/// Main thread only.
class LanUtil : public engine::Permanent {
public:
    // Texts that many places show.
    static constexpr std::int32_t notConnected = 10001;
    static constexpr std::int32_t connectionLost = 10003;
    static constexpr std::int32_t confirm = 10008;
    static constexpr std::int32_t cancel = 10016;

    /// Empty until the language table is loaded; then a number without a text gives its own digits.
    static std::string getValue(std::int32_t key);
    static std::string getValue(const std::string& key);

    /// Puts the other texts in place of "{1}", "{2}" and so on in the first one. They go in one after
    /// another, so a text that itself holds a later placeholder has that one filled, too.
    static std::string formateStr(const std::vector<std::string>& arr);
    /// The same with names for placeholders; a value that is none leaves its placeholder.
    static std::string formateStr(const std::string& str,
                                  const engine::OrderedMap<std::string, std::string>& dic);
    static std::string formateStr(const std::string& str,
                                  const engine::OrderedMap<std::string, engine::Value>& dic);
    /// The same from "{0}" on. A value that is none is an error in the log, and the answer empty.
    static std::string formateStr(const std::string& str, const engine::ValueList& arr);

    /// All of them joined.
    static std::string StringProfile(const std::vector<std::string>& arr);
    static std::string replaceStr(const std::string& content, const std::string& sourceStr,
                                  const std::string& targetStr);

    /// How wide a text is: 1 for a Latin letter, 2 for a Chinese character.
    static std::int32_t getStrLen(const std::string& str);
    /// Digits of any script, also none at all.
    static bool isNumber(const std::string& str);
    /// "a=1&b=2" as a map. A later value of one name replaces the earlier; a piece without "=" is passed
    /// over.
    static engine::OrderedMap<std::string, std::string> decodeSdkString(const std::string& str);
    static std::string toHexString(std::string_view bytes);
    static void copyToClipboard(const std::string& str);

    /// With "*" in place of forbidden words. Those for texts are list 0, those for names 1; there are no
    /// others.
    static std::optional<std::string> getFilterStr(const std::string& str, std::int32_t type = 0);
    static bool isIncludeInvalidWord(const std::string& str);
    static bool isIncludeInvalidName(const std::string& str);

    /// To the error log.
    static void printStackTrace();
    /// Takes a loaded resource and gives it straight back, which frees it when nobody else holds it.
    static void returnLoadResByUrl(const std::string& url, const std::string& charge, bool removeNow);
    /// Memory here is freed as soon as nobody uses it, so there is nothing to collect.
    static void systemGcCollect() {}
    static void luaGcCollect();

    /// The language table, kept from the first text on.
    static inline std::shared_ptr<LangConfigData> lanConfig;
};

}  // namespace client
