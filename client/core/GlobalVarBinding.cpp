#include "client/actor/ModelPlayer.h"
#include "client/core/GlobalVar.h"
#include "client/core/SessionState.h"
#include "client/proto/messages/ProtoGateRole.h"
#include "client/scene/GameWorld.h"
#include "engine/core/Date.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"
#include "engine/ui/EventCamera.h"

#include <optional>
#include <vector>

namespace client {
namespace {

/// The server's time as a table like that of os.date("*t"), but without yday and isdst.
engine::script::Table serverTimeTable() {
    const engine::Date date = GlobalVar::serverTime();
    const auto table = engine::script::Table::make();
    table.set("year", date.year());
    table.set("month", date.month());
    table.set("day", date.day());
    table.set("hour", date.hour());
    table.set("min", date.minute());
    table.set("sec", date.second());
    table.set("wday", date.weekday() + 1);
    return table;
}

/// GlobalVar::serverRoleData as Lua tables, one for each role. Scripts get nil if it is null.
std::optional<std::vector<engine::script::Table>> accountRoleTables() {
    if (!GlobalVar::serverRoleData) return std::nullopt;
    std::vector<engine::script::Table> roles;
    for (const ProtoGateRole& role : *GlobalVar::serverRoleData) {
        const auto& table = roles.emplace_back(engine::script::Table::make());
        table.set("role_id", role.role_id);
        table.set("name", role.name);
        table.set("level", role.level);
        table.set("career", role.career);
        table.set("is_new", role.is_new);
    }
    return roles;
}

}  // namespace

void bindGlobalVar(const engine::script::Module& module) {
    using EventCamera = const engine::Handle<engine::EventCamera>&;

    module.bindClass<GlobalVar>("GlobalVar")
        .variable<std::int32_t, &SessionState::reconnect, &SessionState::reconnect>("reconnect")
        .variable<&SessionState::connectCount>("connectCount")
        .variable<&SessionState::fromReConnect>("fromReConnect")
        .variable<std::int32_t, &SessionState::offlineTips, &SessionState::offlineTips>("offlineTips")
        .variable<&GlobalVar::sendHeartTime>("sendHeartTime")
        .variable<&GlobalVar::testHeartBeat>("testHeartBeat")
        .variable<&GlobalVar::socket_time>("socket_time")
        .variable<&GlobalVar::socket_send_time>("socket_send_time")
        .variable<&GlobalVar::serverOrderCount>("serverOrderCount")
        .variable<&GlobalVar::serverDefaultCareer>("serverDefaultCareer")
        .variable<&GlobalVar::roleId>("roleId")
        .variableWithGetter<&accountRoleTables>("serverRoleData")
        .variable<&SessionState::isFirstEnterGame>("isFirstEnterGame")
        .variable<std::int32_t, &SessionState::isInGameAsNumber, &SessionState::isInGameAsNumber>("isInGame")
        .variable<&SessionState::bSystemLoginOut>("bSystemLoginOut")
        .variable<&SessionState::bReconnectLoginOut>("bReconnectLoginOut")
        .variable<&GlobalVar::useLoginScene>("useLoginScene")
        .variable<&GlobalVar::bShowAnnouncement>("bShowAnnouncement")
        .variable<&GlobalVar::announcementContents>("announcementContents")
        .variable<&GlobalVar::scaleRatio>("scaleRatio")
        .variable<&GlobalVar::screenRect>("screenRect")
        .variable<&GlobalVar::screenOffset>("screenOffset")
        .variable<&GlobalVar::headContainer>("headContainer")
        .variable<&GlobalVar::isFullWindow>("isFullWindow")
        .variable<EventCamera, &GlobalVar::uiCam2D, &GlobalVar::uiCam2D>("uiCam2D")
        .variable<EventCamera, &GlobalVar::uiCam3D, &GlobalVar::uiCam3D>("uiCam3D")
        .function<static_cast<void (*)(bool)>(&GlobalVar::showUIRoot),
                  static_cast<void (*)(bool, bool)>(&GlobalVar::showUIRoot)>("showUIRoot")
        .variable<&GlobalVar::NumberSpriteCreateTimes>("NumberSpriteCreateTimes")
        .variable<&GlobalVar::mustShowLog>("mustShowLog")
        .variable<&GlobalVar::no_tips>("no_tips")
        .variable<&GlobalVar::isURP>("isURP")
        .readOnlyVariable<&GlobalVar::gameWorld>("gameWorld")
        .variable<&GlobalVar::mainUIModel>("mainUIModel")
        .function<&GlobalVar::resetMainModel>("resetMainModel")
        .variable<&GlobalVar::mapClickCollider>("mapClickCollider")
        .variable<&GlobalVar::mainSceneID>("mainSceneID")
        .variable<&GlobalVar::mapEnter>("mapEnter")
        .variable<&GlobalVar::isMapLoading>("isMapLoading")
        .variable<&GlobalVar::maxPassPoint>("maxPassPoint")
        .variable<&GlobalVar::bCameraDragRange>("bCameraDragRange")
        .variable<&GlobalVar::isActing>("isActing")
        .variable<&GlobalVar::isMovingCam>("isMovingCam")
        .variable<&GlobalVar::testDisablingKeywords>("testDisablingKeywords")
        .variable<&GlobalVar::frameStartTime>("frameStartTime")
        .function<&GlobalVar::setSendTime>("setSendTime")
        .function<&GlobalVar::setReciveTime>("setReciveTime")
        .function<&GlobalVar::getSocketTime>("getSocketTime")
        .variable<std::int64_t, &GlobalVar::cur_tick, &GlobalVar::cur_tick>("cur_tick")
        .variableWithGetter<&serverTimeTable>("serverTime")
        .variableWithGetter<&GlobalVar::serverTimeStr>("serverTimeStr")
        .variableWithGetter<&GlobalVar::unpack>("unpack")
        .variableWithGetter<&GlobalVar::IsAppStore>("IsAppStore")
        // Scripts may also use these three with "_" in front.
        .variable<std::int32_t, &SessionState::reconnect, &SessionState::reconnect>("_reconnect")
        .variable<EventCamera, &GlobalVar::uiCam2D, &GlobalVar::uiCam2D>("_uiCam2D")
        .variable<EventCamera, &GlobalVar::uiCam3D, &GlobalVar::uiCam3D>("_uiCam3D");
}

}  // namespace client
