#include "client/login/servers/ServerSelectEntry.h"

#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/login/LoginData.h"
#include "client/login/ServerConfig.h"
#include "client/login/servers/ServerSelectAgreement.h"
#include "client/lua/LuaManager.h"
#include "client/net/Connection.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKPlatform.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/app/Clock.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"

#include <utility>

namespace client {
namespace {

using engine::IpAddress;

constexpr double secondsBetweenPresses = 1;

// Texts of the language table.
constexpr std::int32_t noConnection = 10001;
constexpr std::int32_t serverIsMaintained = 10007;
constexpr std::int32_t serverIsFull = 10009;  // "{1}" is how many wait

void say(std::int32_t text) {
    OperateAlert::show(LanUtil::getValue(text));
}

void explain(const std::string& text, std::int32_t type = MessageBox::question) {
    MessageBox{.des = text,
               .type = type,
               .subName = LanUtil::getValue(10008),
               .cancelName = LanUtil::getValue(10016)}
        .open();
}

void reportFailure(const char* reason) {
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::enter_fail,
                                              engine::Json::Members{{"generic_enum", reason}});
}

bool hasNetwork() {
    return engine::network::reachability() != engine::network::Reachability::none;
}

/// Waits for the name server. None when the name leads nowhere.
std::optional<IpAddress> firstAddressOf(const std::string& host) {
    try {
        const auto addresses = engine::network::lookUp(host);
        if (!addresses.empty()) return addresses.front();
    } catch (const engine::network::LookupError& error) {
        engine::log::warn("{}", error.what());
    }
    return {};
}

}  // namespace

void ServerSelectEntry::onEnterClick(const std::shared_ptr<ServerListData>& account,
                                     const std::shared_ptr<ServerSelectAgreement>& agreement) {
    const LuaManager& scripts = LuaManager::getInstance();
    const Server server = ServerListData::selectServerData;
    if (!hasNetwork()) return say(noConnection);
    if (!scripts.getTable("DataCenter")) return;
    if (!server || !account) return say(123611);
    if (account->isBan) {
        reportFailure("seal");
        return say(10035);
    }
    if (server->is_create == 0) return say(100756);
    if (!scripts.isBind()) return say(10028);

    const double now = engine::Clock::getInstance().realSeconds();
    if (now - lastTime < secondsBetweenPresses) return;
    lastTime = now;
    stop();
    if (SDKPlatform::ShowAgreement >= 1 && agreement && !agreement->isTicked()) return agreement->ask();
    if (server->status == OneServerData::maintained) {
        reportFailure("maintenance");
        return explain(LanUtil::getValue(serverIsMaintained));
    }
    if (server->status == OneServerData::closed) return explain(server->text);
    if (const std::int32_t waiting = GlobalVar::serverOrderCount; waiting >= 1)
        return explain(LanUtil::formateStr({LanUtil::getValue(serverIsFull), std::to_string(waiting)}),
                       MessageBox::notice);
    if (server->max_online != 0 && server->online >= server->max_online)
        return explain(LanUtil::formateStr({LanUtil::getValue(serverIsFull), ""}));
    findAddress(server);
}

void ServerSelectEntry::findAddress(const Server& server) {
    openWindow(WindowDefine::ActivityIndicatorWindow);
    MsgUtil::addEventListener(EventsDefine::NETWORK_CHANGE, {this, &ServerSelectEntry::onNetworkChange});
    if (const auto address = IpAddress::parse(server->server_addr)) return connect(*server, *address);

    // A name server that is down keeps whoever asks it waiting for half a minute.
    wanted = server;
    FrameTimerManager::getInstance().addDelay("FIND_SERVER", Connection::mostSeconds,
                                              {this, &ServerSelectEntry::onNoAddress}, 1);
    engine::background::run(
        [asking = std::weak_ptr(std::static_pointer_cast<ServerSelectEntry>(shared_from_this())),
         host = server->server_addr, number = lookUps] {
            engine::mainThread::post([asking, number, address = firstAddressOf(host)] {
                if (const auto entry = asking.lock()) entry->onAddress(number, address);
            });
        });
}

void ServerSelectEntry::onAddress(std::uint32_t number, const Address& address) {
    if (number != lookUps) return;
    if (!address) return onNoAddress(0);
    const Server server = std::exchange(wanted, nullptr);
    stop();
    connect(*server, *address);
}

void ServerSelectEntry::onNoAddress(float /*elapsed*/) {
    stop();
    say(noConnection);
}

void ServerSelectEntry::stop() {
    ++lookUps;
    FrameTimerManager::getInstance().removeCallback({this, &ServerSelectEntry::onNoAddress});
    if (std::exchange(wanted, nullptr)) closeWindow(WindowDefine::ActivityIndicatorWindow);
}

void ServerSelectEntry::connect(const OneServerData& server, const IpAddress& address) {
    SDKInfo::isIPv4 = address.family == IpAddress::Family::ipv4;
    ServerConfig::single_server = address.text;
    ServerConfig::single_port = LoginData::gatewayPort = server.server_port;
    ServerConfig::sign = server.flag;
    ServerConfig::serverId = server.sort;
    ServerConfig::serverName = server.name;
    GlobalVar::isFirstEnterGame = true;
    ServerListData::SaveLastLoginInfoToPlayerPrefs(server.flag, ServerConfig::userID);
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::click_enter);
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    onNetworkChange({});
}

void ServerSelectEntry::onNetworkChange(const engine::Value& /*argument*/) {
    if (!hasNetwork()) closeWindow(WindowDefine::ActivityIndicatorWindow);
}

void ServerSelectEntry::dispose() {
    stop();
    MsgUtil::removeEventListener(EventsDefine::NETWORK_CHANGE, {this, &ServerSelectEntry::onNetworkChange});
}

}  // namespace client
