#pragma once

#include <nlohmann/json.hpp>

#include <functional>
#include <string>

namespace standin {

using UseJson = std::function<void(const nlohmann::json&)>;

/// Calls `use` with the content of a JSON file, which may have comments. If `use` throws, the new exception
/// also names the file.
void useFile(const std::string& file, const UseJson& use);

/// Calls `use` with each entry of a list. If `use` throws, the new exception also shows the entry.
void forEachIn(const nlohmann::json& list, const UseJson& use);

}  // namespace standin
