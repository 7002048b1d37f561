#include "client/login/servers/ServerSelectEntry.h"

#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/login/servers/ServerSelectAgreement.h"
#include "client/lua/LuaManager.h"
#include "client/net/Connection.h"
#include "client/net/LoginData.h"
#include "client/net/ServerProxy.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKPlatform.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Clock.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"

#include <utility>

namespace client {
namespace {

using engine::IpAddress;

constexpr double minSecondsBetweenPresses = 1;

constexpr std::int32_t maintenanceTextId = 10007;
constexpr std::int32_t gameNotReadyTextId = 10028;
constexpr std::int32_t accountLockedTextId = 10035;
constexpr std::int32_t serverClosedTextId = 100756;
constexpr std::int32_t noServerChosenTextId = 123611;

void showAlert(std::int32_t textId) {
    OperateAlert::show(LanUtil::getValue(textId));
}

void openMessageBox(const std::string& text) {
    MessageBox{.des = text,
               .type = MessageBox::question,
               .subName = LanUtil::getValue(LanUtil::confirmTextId),
               .cancelName = LanUtil::getValue(LanUtil::cancelTextId)}
        .open();
}

void reportEntryFailure(const char* reason) {
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::enter_fail,
                                              engine::Json::Members{{"generic_enum", reason}});
}

/// True if the device has a network that could reach the chosen server. Sends nothing to the server.
bool hasNetwork() {
    const auto& server = ServerListData::selectServerData;
    return engine::network::reachability(server ? server->server_addr : "") !=
           engine::network::Reachability::none;
}

/// Blocks until the DNS server has answered. Empty if the host has no address.
std::optional<IpAddress> lookUpAddress(const std::string& host) {
    try {
        const auto addresses = engine::network::lookUpHost(host);
        if (!addresses.empty()) return addresses.front();
    } catch (const engine::network::HostLookupError& error) {
        engine::log::warn("{}", error.what());
    }
    return {};
}

}  // namespace

bool ServerSelectEntry::onEnterClick(const std::shared_ptr<ServerListData>& serverListData,
                                     const std::shared_ptr<ServerSelectAgreement>& agreement) {
    const Server server = ServerListData::selectServerData;
    if (!meetsEntryRequirements(server, serverListData, agreement)) return false;
    if (server->status == OneServerData::underMaintenance) {
        reportEntryFailure("maintenance");
        openMessageBox(LanUtil::getValue(maintenanceTextId));
        return true;
    }
    if (server->status == OneServerData::closed) {
        openMessageBox(server->text.empty() ? LanUtil::getValue(serverClosedTextId) : server->text);
        return true;
    }
    if (const std::int32_t queuePosition = GlobalVar::serverOrderCount; queuePosition >= 1) {
        ServerProxy::showQueuePosition(queuePosition);
        return false;
    }
    if (server->max_online != 0 && server->online >= server->max_online) {
        openMessageBox(LanUtil::formateStr({LanUtil::getValue(LanUtil::serverFullTextId), ""}));
        return true;
    }
    findAddressAndConnect(server);
    return false;
}

/// Checks everything that doesn't depend on the server's status, and tells the player what is wrong. True if
/// the player may go on.
bool ServerSelectEntry::meetsEntryRequirements(const Server& server,
                                               const std::shared_ptr<ServerListData>& serverListData,
                                               const std::shared_ptr<ServerSelectAgreement>& agreement) {
    const LuaManager& scripts = LuaManager::getInstance();
    const auto refuse = [](std::int32_t textId) {
        showAlert(textId);
        return false;
    };
    if (!hasNetwork()) return refuse(LanUtil::notConnectedTextId);
    if (!scripts.getTable("DataCenter")) return false;
    if (!server || !serverListData) return refuse(noServerChosenTextId);
    if (serverListData->isBan) {
        reportEntryFailure("seal");
        return refuse(accountLockedTextId);
    }
    if (server->is_create == 0) return refuse(serverClosedTextId);
    if (!scripts.isBind()) return refuse(gameNotReadyTextId);

    const double now = engine::Clock::getInstance().realSeconds();
    if (now - lastTime < minSecondsBetweenPresses) return false;
    lastTime = now;
    cancelLookup();
    if (SDKPlatform::ShowAgreement < 1 || !agreement || agreement->isTicked()) return true;
    agreement->askForConsent();
    return false;
}

void ServerSelectEntry::findAddressAndConnect(const Server& server) {
    openWindow(WindowDefine::ActivityIndicatorWindow);
    MsgUtil::addEventListener(EventsDefine::NETWORK_CHANGE, {this, &ServerSelectEntry::onNetworkChange});
    if (const auto address = IpAddress::parse(server->server_addr)) return connect(*server, *address);

    // The lookup runs in the background, because it takes half a minute if the DNS server is down.
    pendingServer = server;
    FrameTimerManager::getInstance().addDelay("FIND_SERVER", Connection::maxWaitSeconds,
                                              {this, &ServerSelectEntry::onAddressNotFound}, {.repeat = 1});
    engine::background::run(
        [weakSelf = std::weak_ptr(std::static_pointer_cast<ServerSelectEntry>(shared_from_this())),
         host = server->server_addr, lookupNumber = latestLookupNumber] {
            engine::mainThread::post([weakSelf, lookupNumber, address = lookUpAddress(host)] {
                if (const auto entry = weakSelf.lock()) entry->onLookupFinished(lookupNumber, address);
            });
        });
}

void ServerSelectEntry::onLookupFinished(std::uint32_t lookupNumber, const Address& address) {
    if (lookupNumber != latestLookupNumber) return;
    if (!address) return onAddressNotFound(0);
    const Server server = std::exchange(pendingServer, nullptr);
    cancelLookup();
    connect(*server, *address);
}

void ServerSelectEntry::onAddressNotFound(float /*elapsed*/) {
    cancelLookup();
    showAlert(LanUtil::notConnectedTextId);
}

void ServerSelectEntry::blockEnterButton() {
    lastTime = engine::Clock::getInstance().realSeconds();
}

void ServerSelectEntry::cancelLookup() {
    ++latestLookupNumber;
    FrameTimerManager::getInstance().removeCallback({this, &ServerSelectEntry::onAddressNotFound});
    if (std::exchange(pendingServer, nullptr)) closeWindow(WindowDefine::ActivityIndicatorWindow);
}

void ServerSelectEntry::connect(const OneServerData& server, const IpAddress& address) {
    SDKInfo::isIPv4 = address.family == IpAddress::Family::ipv4;
    ServerConfig::single_server = address.text;
    ServerConfig::single_port = LoginData::gatewayPort = server.server_port;
    ServerConfig::sign = server.flag;
    ServerConfig::serverId = server.sort;
    ServerConfig::serverName = server.name;
    SessionState::isFirstEnterGame = true;
    ServerListData::SaveLastLoginInfoToPlayerPrefs(server.flag, ServerConfig::userID);
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::click_enter);
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
}

void ServerSelectEntry::onNetworkChange(const engine::Value& /*argument*/) {
    if (hasNetwork() || !WindowMananger::getInstance().isWindowShowing(WindowDefine::ActivityIndicatorWindow))
        return;
    closeWindow(WindowDefine::ActivityIndicatorWindow);
    showAlert(LanUtil::notConnectedTextId);
}

void ServerSelectEntry::dispose() {
    cancelLookup();
    MsgUtil::removeEventListener(EventsDefine::NETWORK_CHANGE, {this, &ServerSelectEntry::onNetworkChange});
}

}  // namespace client
