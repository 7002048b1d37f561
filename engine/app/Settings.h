#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace engine {

/// A value from the settings file, since it doesn't belong in the code: a host, a key, an account.
struct Setting {
    std::string_view key;  ///< its name in the settings file
    /// Where the value is stored. A text may be empty unless `requiredLength` is given.
    std::variant<std::string*, std::int64_t*> target;
    std::string_view description;
    std::size_t requiredLength = 0;  ///< how many characters the text must have; 0: any number
};

/// Fills all settings of the table from a JSON object, or throws a FormatError and fills none. The error
/// names every wrong and missing setting, but never shows a value: half of them are secrets. A key that isn't
/// in the table only gets a line in the log: it may be misspelt, or belong to a newer version.
void readSettings(std::string_view json, std::span<const Setting> table);

}  // namespace engine
