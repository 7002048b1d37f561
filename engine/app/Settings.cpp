#include "engine/app/Settings.h"

#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <algorithm>

namespace engine {
namespace {

/// What is wrong with the value. Empty if it is right.
std::string validationError(const Setting& setting, const Json& value) {
    if (value.isNull()) return "is missing";
    if (std::holds_alternative<std::int64_t*>(setting.target)) {
        try {
            value.toInt64();
            return "";
        } catch (const FormatError&) {
            return "must be a whole number of 64 bits";
        }
    }
    if (!value.isText()) return "must be a text";
    if (setting.requiredLength > 0 && value.toText().size() != setting.requiredLength)
        return fmt::format("must have {} characters", setting.requiredLength);
    return "";
}

void storeValue(const Setting& setting, const Json& value) {
    if (const auto* const number = std::get_if<std::int64_t*>(&setting.target))
        **number = value.toInt64();
    else
        *std::get<std::string*>(setting.target) = value.toText();
}

}  // namespace

void readSettings(std::string_view json, std::span<const Setting> table) {
    const Json givenSettings = Json::read(json);
    std::string problems;
    for (const Setting& setting : table) {
        const std::string problem = validationError(setting, givenSettings[setting.key]);
        if (!problem.empty())
            problems += fmt::format("{}\"{}\" {}", problems.empty() ? "" : ", ", setting.key, problem);
    }
    if (!problems.empty()) throw FormatError(problems);

    for (const auto& [key, value] : givenSettings.members())
        if (std::ranges::find(table, key, &Setting::key) == table.end())
            log::warn("settings: there is no setting \"{}\"", key);
    for (const Setting& setting : table) storeValue(setting, givenSettings[setting.key]);
}

}  // namespace engine
