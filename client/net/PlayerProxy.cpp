#include "client/net/PlayerProxy.h"

#include "client/data/PlayerData.h"
#include "client/proto/messages/Proto50112001.h"
#include "client/proto/messages/Proto80112002.h"

namespace client {

void PlayerProxy::init() {
    addMessageHandler(&PlayerProxy::rFuncOpenData);
    addMessageHandler(&PlayerProxy::rNewFuncOpen);
}

void PlayerProxy::rFuncOpenData(const Proto50112001& message) {
    PlayerData::getInstance().funcOpenData.updateFuncOpenList(message.function_open);
}

void PlayerProxy::rNewFuncOpen(const Proto80112002& message) {
    PlayerData::getInstance().funcOpenData.updateFuncOpenList(message.function_open);
}

}  // namespace client
