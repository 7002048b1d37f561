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
    if (std::holds_alternative<std::int64_t*>(setting.value)) {
        try {
            value.toInt64();
            return "";
        } catch (const FormatError&) {
            return "must be a whole number of 64 bits";
        }
    }
    if (!value.isText()) return "must be a text";
    if (setting.length > 0 && value.toText().size() != setting.length)
        return fmt::format("must have {} characters", setting.length);
    return "";
}

void fill(const Setting& setting, const Json& value) {
    if (const auto* const number = std::get_if<std::int64_t*>(&setting.value))
        **number = value.toInt64();
    else
        *std::get<std::string*>(setting.value) = value.toText();
}

}  // namespace

void readSettings(std::string_view json, std::span<const Setting> table) {
    const Json given = Json::read(json);
    std::string problems;
    for (const Setting& setting : table) {
        const std::string problem = validationError(setting, given[setting.key]);
        if (!problem.empty())
            problems += fmt::format("{}\"{}\" {}", problems.empty() ? "" : ", ", setting.key, problem);
    }
    if (!problems.empty()) throw FormatError(problems);

    for (const auto& [key, value] : given.members())
        if (std::ranges::find(table, key, &Setting::key) == table.end())
            log::warn("settings: there is no setting \"{}\"", key);
    for (const Setting& setting : table) fill(setting, given[setting.key]);
}

}  // namespace engine
