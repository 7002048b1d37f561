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

    /// Empty until the language table is loaded. After that, a number without a text is returned as digits.
    static std::string getValue(std::int32_t key);
    static std::string getValue(const std::string& key);

    /// Replaces "{1}", "{2}" and so on in the first text by the other texts, one after another. If an
    /// inserted text contains a later placeholder, that one is replaced, too.
    static std::string formateStr(const std::vector<std::string>& arr);
    /// The same with names as placeholders, like "{name}". If a value is none, its placeholder stays.
    static std::string formateStr(const std::string& str,
                                  const engine::OrderedMap<std::string, std::string>& dic);
    static std::string formateStr(const std::string& str,
                                  const engine::OrderedMap<std::string, engine::Value>& dic);
    /// The same with numbers from "{0}" on. If a value is none, an error is logged and the result is empty.
    static std::string formateStr(const std::string& str, const engine::ValueList& arr);

    /// Joins the texts.
    static std::string StringProfile(const std::vector<std::string>& arr);
    static std::string replaceStr(const std::string& content, const std::string& sourceStr,
                                  const std::string& targetStr);

    /// How wide a text is: 1 for a Latin letter, 2 for a Chinese character.
    static std::int32_t getStrLen(const std::string& str);
    /// True if all characters are digits or other numbers, in any writing system. Also for an empty text.
    static bool isNumber(const std::string& str);
    /// "a=1&b=2" as a map. A later value of one name replaces the earlier; a piece without "=" is passed
    /// over.
    static engine::OrderedMap<std::string, std::string> decodeSdkString(const std::string& str);
    static std::string toHexString(std::string_view bytes);
    static void copyToClipboard(const std::string& str);

    /// The text with "*" in place of forbidden words. Type 0 has the words that are forbidden in texts, type
    /// 1 those in names. Other types give none.
    static std::optional<std::string> getFilterStr(const std::string& str, std::int32_t type = 0);
    static bool isIncludeInvalidWord(const std::string& str);
    static bool isIncludeInvalidName(const std::string& str);

    /// Writes the call stack to the error log.
    static void printStackTrace();
    /// Takes a loaded resource and gives it straight back, which frees it when nobody else holds it.
    static void returnLoadResByUrl(const std::string& url, const std::string& charge, bool removeNow);
    /// Does nothing: the core frees memory as soon as nobody uses it.
    static void systemGcCollect() {}
    static void luaGcCollect();

    /// The language table, kept from the first text on.
    static inline std::shared_ptr<LangConfigData> lanConfig;
};

}  // namespace client
