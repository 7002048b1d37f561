#include "engine/app/StoredSettings.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {
namespace {

/// Scripts may leave out the default value.
template <class T, T (StoredSettings::*read)(const std::string&, T) const>
T get(const StoredSettings& settings, const std::string& name, const std::optional<T>& defaultValue) {
    return (settings.*read)(name, defaultValue.value_or(T()));
}

}  // namespace

void bindStoredSettings(const script::Module& module) {
    module.bindClass<StoredSettings>("StoredSettings")
        .function<&StoredSettings::getInstance>("getInstance")
        .method<&StoredSettings::has>("has")
        .method<&get<std::int32_t, &StoredSettings::getInt>>("getInt")
        .method<&get<float, &StoredSettings::getFloat>>("getFloat")
        .method<&StoredSettings::getString>("getString")
        .method<&StoredSettings::setInt>("setInt")
        .method<&StoredSettings::setFloat>("setFloat")
        .method<&StoredSettings::setString>("setString")
        .method<&StoredSettings::remove>("remove")
        .method<&StoredSettings::save>("save");
}

}  // namespace engine
