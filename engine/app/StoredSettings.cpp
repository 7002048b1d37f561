#include "engine/app/StoredSettings.h"

#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

namespace engine {
namespace {

// The file has one JSON object for each type of value, since JSON doesn't distinguish 1 from 1.0.
constexpr const char* intsKey = "int";
constexpr const char* floatsKey = "float";
constexpr const char* textsKey = "text";

constexpr double secondsBetweenTries = 5;

}  // namespace

StoredSettings& StoredSettings::getInstance() {
    static StoredSettings& instance = *new StoredSettings;
    return instance;
}

void StoredSettings::open(const std::string& newPath) {
    path = newPath;
    values.clear();
    hasUnsavedChanges = false;
    nextSaveTime = 0;
    if (!files::exists(path)) return;
    try {
        const Json json = Json::read(files::read(path));
        if (!json.isObject()) throw FormatError("no JSON object");
        for (const auto& [name, value] : json[intsKey].members()) values[name] = value.toInt32();
        for (const auto& [name, value] : json[floatsKey].members()) values[name] = value.toFloat();
        for (const auto& [name, value] : json[textsKey].members()) values[name] = value.toText();
    } catch (const FormatError&) {
        values.clear();
        log::warn("the stored settings make no sense and begin anew; the old ones are kept beside them");
        files::rename(path, path + ".broken");
    }
}

bool StoredSettings::has(const std::string& name) const {
    return values.contains(name);
}

template <class T>
T StoredSettings::get(const std::string& name, const T& defaultValue) const {
    const auto found = values.find(name);
    const T* value = found == values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : defaultValue;
}

std::int32_t StoredSettings::getInt(const std::string& name, std::int32_t defaultValue) const {
    return get(name, defaultValue);
}
float StoredSettings::getFloat(const std::string& name, float defaultValue) const {
    return get(name, defaultValue);
}
std::string StoredSettings::getString(const std::string& name, const std::string& defaultValue) const {
    return get(name, defaultValue);
}

void StoredSettings::set(const std::string& name, StoredValue value) {
    const auto [entry, isNew] = values.try_emplace(name, value);
    if (!isNew && entry->second == value) return;
    entry->second = std::move(value);
    hasUnsavedChanges = true;
}

void StoredSettings::setInt(const std::string& name, std::int32_t value) {
    set(name, value);
}
void StoredSettings::setFloat(const std::string& name, float value) {
    set(name, value);
}
void StoredSettings::setString(const std::string& name, const std::string& value) {
    set(name, value);
}

void StoredSettings::remove(const std::string& name) {
    if (values.erase(name) > 0) hasUnsavedChanges = true;
}

void StoredSettings::save() {
    if (!hasUnsavedChanges || path.empty()) return;
    const double now = Clock::getInstance().realSeconds();
    if (now < nextSaveTime && !Application::getInstance().isQuitting()) return;
    Json::Members membersByType[std::variant_size_v<StoredValue>];
    for (const auto& [name, value] : values)
        std::visit(
            [&, &name = name](const auto& typedValue) { membersByType[value.index()].set(name, typedValue); },
            value);
    Json json;
    json.set(intsKey, membersByType[0]).set(floatsKey, membersByType[1]).set(textsKey, membersByType[2]);
    try {
        files::write(path, json.write());
        hasUnsavedChanges = false;
        nextSaveTime = 0;
    } catch (const std::exception&) {
        // Only the first failure is logged, or a full disk would cause a line every few seconds.
        if (nextSaveTime == 0) log::exception("stored settings");
        nextSaveTime = now + secondsBetweenTries;
    }
}

}  // namespace engine
