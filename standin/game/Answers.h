#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace standin {

/// The bodies of messages by their numbers, out of a file like sample/answers.json. A failure names the file.
std::map<std::int32_t, std::string> readAnswers(const std::string& file);

}  // namespace standin
