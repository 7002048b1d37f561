#include "standin/game/SampleFile.h"

#include <exception>
#include <fstream>
#include <stdexcept>

namespace standin {

void useFile(const std::string& file, const UseJson& use) {
    std::ifstream text(file);
    if (!text) throw std::runtime_error("can't read " + file);
    try {
        constexpr bool throws = true, hasComments = true;
        use(nlohmann::json::parse(text, nullptr, throws, hasComments));
    } catch (const std::exception& problem) {
        throw std::runtime_error(file + ": " + problem.what());
    }
}

void forEachIn(const nlohmann::json& list, const UseJson& use) {
    for (const nlohmann::json& entry : list) {
        try {
            use(entry);
        } catch (const std::exception& problem) {
            throw std::runtime_error(entry.dump() + ": " + problem.what());
        }
    }
}

}  // namespace standin
