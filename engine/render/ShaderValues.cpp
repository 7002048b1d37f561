#include "engine/render/ShaderValues.h"

#include "engine/assets/Asset.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

namespace engine {
namespace {

struct Names {
    std::unordered_map<std::string_view, int> ids;
    std::deque<std::string> texts;  // `ids` refers to them, and a deque doesn't move them
};

// The names are never freed, because materials may use them until the process ends.
Names& names() {
    static Names& instance = *new Names;
    return instance;
}

struct Globals {
    ShaderValues values;
    ShaderKeywords keywords;
};
Globals& globals() {
    static Globals& instance = *new Globals;
    return instance;
}

}  // namespace

ShaderInputName::ShaderInputName(std::string_view name) {
    const auto known = names().ids.find(name);
    if (known != names().ids.end()) {
        number = known->second;
        return;
    }
    number = static_cast<int>(names().texts.size());
    names().ids.emplace(names().texts.emplace_back(name), number);
}

const std::string& ShaderInputName::text() const {
    return names().texts[number];
}

void ShaderValues::set(ShaderInputName name, ShaderValue value) {
    const auto known = std::ranges::find(entries, name, &Entry::name);
    if (known == entries.end())
        entries.push_back({name, std::move(value)});
    else
        known->value = std::move(value);
}

const ShaderValue* ShaderValues::find(ShaderInputName name) const {
    const auto known = std::ranges::find(entries, name, &Entry::name);
    return known == entries.end() ? nullptr : &known->value;
}

void ShaderKeywords::set(ShaderInputName name, bool on) {
    if (on == isOn(name)) return;
    if (on)
        names.push_back(name);
    else
        std::erase(names, name);
}

bool ShaderKeywords::isOn(ShaderInputName name) const {
    return std::ranges::find(names, name) != names.end();
}

namespace shaderGlobals {

void set(ShaderInputName name, ShaderValue value) {
    globals().values.set(name, std::move(value));
}
void set(ShaderInputName name, const Colour& colour) {
    set(name, toVector(colour));
}
void set(ShaderInputName name, float number) {
    set(name, ShaderValue(number));
}
const ShaderValue* find(ShaderInputName name) {
    return globals().values.find(name);
}
void keyword(ShaderInputName name, bool on) {
    globals().keywords.set(name, on);
}
bool keyword(ShaderInputName name) {
    return globals().keywords.isOn(name);
}

}  // namespace shaderGlobals
}  // namespace engine
