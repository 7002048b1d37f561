#include "client/scene/MapUtil.h"
#include "client/scene/light/LightingMapManager.h"
#include "engine/core/Error.h"
#include "engine/core/Value.h"
#include "engine/script/BoundClass.h"

#include <string>
#include <string_view>

namespace client {
namespace {

/// A function that scripts can call with callByName(). The list below has all of them.
struct NamedFunction {
    std::string_view type;
    std::string_view member;
    void (*call)(const engine::Value& argument);
};
constexpr NamedFunction namedFunctions[]{
    {"MapUtil", "DestoryAllLightmapData", [](const engine::Value&) { MapUtil::DestoryAllLightmapData(); }},
    {"LightingMapManager", "Init", [](const engine::Value&) { LightingMapManager::instance().Init(); }},
    {"LightingMapManager", "saveRoomLightData",
     [](const engine::Value& actorIdText) { LightingMapManager::instance().saveRoomLightData(actorIdText); }},
    {"LightingMapManager", "onSetRoomLight",
     [](const engine::Value& actorIdText) { LightingMapManager::instance().onSetRoomLight(actorIdText); }},
};

void callByName(const std::string& type, const std::string& member, const engine::Value& argument) {
    for (const NamedFunction& function : namedFunctions)
        if (function.type == type && function.member == member) return function.call(argument);
    throw engine::ArgumentError("scripts can't call {}.{}", type, member);
}

}  // namespace

void bindCallByName(const engine::script::Module& module) {
    module.function<&callByName>("callByName");
}

}  // namespace client
