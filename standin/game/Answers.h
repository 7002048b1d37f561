#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace standin {

/// Reads a file like sample/answers.json. Returns the encoded bodies of messages, by the messages' numbers.
/// If the file is wrong, the exception names it.
std::map<std::int32_t, std::string> readAnswers(const std::string& file);

}  // namespace standin
