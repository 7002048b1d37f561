#include "standin/game/SampleFile.h"

#include <exception>
#include <fstream>
#include <stdexcept>

namespace standin {

void readJsonFile(const std::string& file, const JsonCallback& callback) {
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error("can't read " + file);
    try {
        constexpr bool throws = true, allowsComments = true;
        callback(nlohmann::json::parse(stream, nullptr, throws, allowsComments));
    } catch (const std::exception& problem) {
        throw std::runtime_error(file + ": " + problem.what());
    }
}

void forEachEntry(const nlohmann::json& list, const JsonCallback& callback) {
    for (const nlohmann::json& entry : list) {
        try {
            callback(entry);
        } catch (const std::exception& problem) {
            throw std::runtime_error(entry.dump() + ": " + problem.what());
        }
    }
}

}  // namespace standin
