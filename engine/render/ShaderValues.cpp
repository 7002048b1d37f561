#include "engine/render/ShaderValues.h"

#include "engine/assets/Asset.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

namespace engine {
namespace {

struct NameTable {
    std::unordered_map<std::string_view, int> ids;
    std::deque<std::string> texts;  // `ids` refers to them, and a deque doesn't move them
};

// The names are never freed, because materials may use them until the process ends.
NameTable& nameTable() {
    static NameTable& instance = *new NameTable;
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
    const auto existingName = nameTable().ids.find(name);
    if (existingName != nameTable().ids.end()) {
        id = existingName->second;
        return;
    }
    id = static_cast<int>(nameTable().texts.size());
    nameTable().ids.emplace(nameTable().texts.emplace_back(name), id);
}

const std::string& ShaderInputName::text() const {
    return nameTable().texts[id];
}

void ShaderValues::set(ShaderInputName name, ShaderValue value) {
    const auto entry = std::ranges::find(entries, name, &Entry::name);
    if (entry == entries.end())
        entries.push_back({name, std::move(value)});
    else
        entry->value = std::move(value);
}

const ShaderValue* ShaderValues::find(ShaderInputName name) const {
    const auto entry = std::ranges::find(entries, name, &Entry::name);
    return entry == entries.end() ? nullptr : &entry->value;
}

void ShaderKeywords::set(ShaderInputName name, bool on) {
    if (on == isOn(name)) return;
    if (on)
        enabledNames.push_back(name);
    else
        std::erase(enabledNames, name);
}

bool ShaderKeywords::isOn(ShaderInputName name) const {
    return std::ranges::find(enabledNames, name) != enabledNames.end();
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
