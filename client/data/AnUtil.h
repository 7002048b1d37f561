#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Makes the ids and names of actors and their files, which follow fixed rules.
struct AnUtil {
    static std::string getThingId(std::int32_t type, std::int64_t id) {
        return std::to_string(type) + "_" + std::to_string(id);
    }
    // These names don't depend on the gender.
    static std::string getDefaultCId(std::int32_t career, std::int32_t /*gender*/) {
        return "u" + std::to_string(career);
    }
    static std::string getDefaultModelId(std::int32_t career, std::int32_t /*gender*/) {
        return std::to_string(career) + "0001";
    }
    /// Returns the end "_b" of a name like "wolf_b". Empty if a name doesn't end with "_" and a small letter.
    static std::string_view SuffixOfRes(std::string_view name) {
        const std::size_t size = name.size();
        const bool hasSuffix =
            size >= 2 && name[size - 2] == '_' && name[size - 1] >= 'a' && name[size - 1] <= 'z';
        return hasSuffix ? name.substr(size - 2) : "";
    }
};

}  // namespace client
