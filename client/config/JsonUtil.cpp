#include "client/config/JsonUtil.h"

#include "engine/core/Number.h"
#include "engine/core/Text.h"

namespace client {

using engine::Json;

const Json& JsonUtil::getMiniObject(const Json& data, std::string_view key) {
    const Json* node = &data;
    for (const std::string_view step : engine::text::split(key, ".")) node = &getMiniValue(*node, step);
    return *node;
}

const Json& JsonUtil::getMiniValue(const Json& data, std::string_view key) {
    if (!data.isList()) return data[key];
    // If the key isn't a number, the index is set behind the end of the list, where the value is null.
    const auto index = engine::tryReadNumber<std::uint32_t>(key);
    return data[index ? std::size_t{*index} : data.list().size()];
}

std::string JsonUtil::getString(const Json& data, std::string_view key) {
    return getMiniObject(data, key).toText();
}
std::int32_t JsonUtil::getInt(const Json& data, std::string_view key) {
    return getMiniObject(data, key).toInt32();
}
std::int64_t JsonUtil::getInt64(const Json& data, std::string_view key) {
    return getMiniObject(data, key).toInt64();
}
float JsonUtil::getFloat(const Json& data, std::string_view key) {
    return getMiniObject(data, key).toFloat();
}

}  // namespace client
