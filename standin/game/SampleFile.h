#pragma once

#include <nlohmann/json.hpp>

#include <functional>
#include <string>

namespace standin {

using UseJson = std::function<void(const nlohmann::json&)>;

/// What a file like those in sample/ says; it may have comments. A failure names the file.
void useFile(const std::string& file, const UseJson& use);

/// A failure shows the entry at which it came.
void forEachIn(const nlohmann::json& list, const UseJson& use);

}  // namespace standin
