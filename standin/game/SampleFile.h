#pragma once

#include <nlohmann/json.hpp>

#include <functional>
#include <string>

namespace standin {

using JsonCallback = std::function<void(const nlohmann::json&)>;

/// Calls `callback` with the content of a JSON file, which may have comments. If `callback` throws, the new
/// exception also names the file.
void readJsonFile(const std::string& file, const JsonCallback& callback);

/// Calls `callback` with each entry of a list. If `callback` throws, the new exception also shows the entry.
void forEachEntry(const nlohmann::json& list, const JsonCallback& callback);

}  // namespace standin
