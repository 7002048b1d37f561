#include "client/net/BaseProxy.h"

#include "client/net/ConnectionManager.h"
#include "client/proto/ProtoClass.h"

namespace client {

void BaseProxy::listen(std::string_view event, MsgUtil::funcDelegate func) {
    MsgUtil::addEventListener(event, func);
    listeners.emplace_back(event, std::move(func));
}

void BaseProxy::dispose() {
    for (const auto& [event, func] : std::exchange(listeners, {})) MsgUtil::removeEventListener(event, func);
}

std::string_view BaseProxy::eventNameOf(const ProtoClass& messageClass) {
    return std::string_view(messageClass.name).substr(std::string_view("Proto").size());
}

std::shared_ptr<Connection> BaseProxy::con() {
    return ConnectionManager::getInstace().getConnection(Connection::MAIN_SOCKET);
}

}  // namespace client
