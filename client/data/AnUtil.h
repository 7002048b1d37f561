#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Names that actors and their files have by rule.
struct AnUtil {
    static std::string getThingId(std::int32_t type, std::int64_t id) {
        return std::to_string(type) + "_" + std::to_string(id);
    }
    // Both genders have the same.
    static std::string getDefaultCId(std::int32_t career, std::int32_t /*gender*/) {
        return "u" + std::to_string(career);
    }
    static std::string getDefaultModelId(std::int32_t career, std::int32_t /*gender*/) {
        return std::to_string(career) + "0001";
    }
    /// The "_b" of "wolf_b"; empty when the name doesn't end so.
    static std::string_view SuffixOfRes(std::string_view name) {
        const std::size_t size = name.size();
        const bool hasOne =
            size >= 2 && name[size - 2] == '_' && name[size - 1] >= 'a' && name[size - 1] <= 'z';
        return hasOne ? name.substr(size - 2) : "";
    }
};

}  // namespace client
