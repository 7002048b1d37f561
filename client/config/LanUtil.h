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

/// Returns the texts that the player sees: each one has a number in the language table. Also fills in
/// placeholders, and has other functions for texts. Main thread only.
class LanUtil : public engine::Permanent {
public:
    // Numbers of texts that are shown in several places.
    static constexpr std::int32_t notConnectedTextId = 10001;
    static constexpr std::int32_t connectionLostTextId = 10003;
    static constexpr std::int32_t confirmTextId = 10008;
    static constexpr std::int32_t serverFullTextId = 10009;  ///< "{1}" is the player's place in the queue
    static constexpr std::int32_t cancelTextId = 10016;
    static constexpr std::int32_t loadingOnAppleTextId = 105035;
    static constexpr std::int32_t chooseServerTextId = 123633;

    /// The text with the number `key`. If the language table has no such text, the result is the number
    /// itself. Empty until the table is loaded.
    static std::string getValue(std::int32_t key);
    static std::string getValue(const std::string& key);

    /// Replaces "{1}", "{2}" and so on in the first text by the other texts, one after another. If an
    /// inserted text contains a later placeholder, that one is replaced, too.
    static std::string formateStr(const std::vector<std::string>& texts);
    /// Replaces placeholders with names, like "{name}", by the values in `values`. If a value is nil, its
    /// placeholder stays.
    static std::string formateStr(const std::string& str,
                                  const engine::OrderedMap<std::string, std::string>& values);
    static std::string formateStr(const std::string& str,
                                  const engine::OrderedMap<std::string, engine::Value>& values);
    /// Replaces "{0}", "{1}" and so on by the values in `values`. If a value is nil, an error is logged and
    /// the result is empty.
    static std::string formateStr(const std::string& str, const engine::ValueList& values);

    /// Joins the texts.
    static std::string StringProfile(const std::vector<std::string>& parts);
    static std::string replaceStr(const std::string& content, const std::string& sourceStr,
                                  const std::string& targetStr);

    /// The width of a text: a Latin letter counts 1, a Chinese character 2.
    static std::int32_t getStrLen(const std::string& str);
    /// True if the text only consists of digits or other numerals, in any writing system, or if it is empty.
    static bool isNumber(const std::string& str);
    /// Converts a text like "a=1&b=2" to a map. If a name occurs twice, its last value counts. A part without
    /// "=" is skipped.
    static engine::OrderedMap<std::string, std::string> decodeSdkString(const std::string& str);
    static std::string toHexString(std::string_view bytes);
    static void copyToClipboard(const std::string& str);

    /// The text with "*" in place of each forbidden word, see FilterText. Type 0 is ROLE, type 1 ROLE_NAME.
    static std::optional<std::string> getFilterStr(const std::string& str, std::int32_t type = 0);
    static bool isIncludeInvalidWord(const std::string& str);
    static bool isIncludeInvalidName(const std::string& str);

    /// Writes the call stack to the error log.
    static void printStackTrace();
    /// If removeNow is true, frees the loaded file `url` immediately, unless something still uses it.
    static void returnLoadResByUrl(const std::string& url, const std::string& ownerTag, bool removeNow);
    /// Does nothing, because C++ objects are freed as soon as nothing uses them.
    static void systemGcCollect() {}
    static void luaGcCollect();

    /// The language table. Set when getValue() is first called after the table has been loaded. A replacement
    /// that ConfigManager loads later isn't used.
    static inline std::shared_ptr<LangConfigData> lanConfig;
};

}  // namespace client
