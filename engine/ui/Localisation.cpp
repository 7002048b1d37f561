#include "engine/ui/Localisation.h"

#include "engine/core/Text.h"

#include <map>

namespace engine {
namespace {

struct Texts {
    std::string language;
    std::map<std::string, std::string> textByKey;
};
Texts& texts() {
    static Texts& instance = *new Texts;
    return instance;
}

}  // namespace

const std::string& Localisation::language() {
    return texts().language;
}

void Localisation::language(const std::string& name) {
    if (name == texts().language) return;
    const std::string lines = load ? load(name) : "";
    texts() = {name, {}};
    for (const std::string_view line : text::split(lines, "\n")) {
        const std::size_t equalsSign = line.find('=');
        if (equalsSign == line.npos) continue;
        texts().textByKey[std::string(text::trim(line.substr(0, equalsSign)))] =
            text::replaceAll(std::string(text::trim(line.substr(equalsSign + 1))), "\\n", "\n");
    }
    const VoidCallback call = onLocalise;
    call();
}

std::string Localisation::get(const std::string& key) {
    const auto found = texts().textByKey.find(key);
    return found == texts().textByKey.end() ? key : found->second;
}

bool Localisation::exists(const std::string& key) {
    return texts().textByKey.contains(key);
}

void Localisation::set(const std::string& key, const std::string& text) {
    texts().textByKey[key] = text;
}

}  // namespace engine
