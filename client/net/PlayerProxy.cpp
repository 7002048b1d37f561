#include "client/net/PlayerProxy.h"

#include "client/data/PlayerData.h"
#include "client/proto/messages/Proto50112001.h"
#include "client/proto/messages/Proto80112002.h"

namespace client {

void PlayerProxy::init() {
    listen("50112001", {this, &PlayerProxy::rFuncOpenData});
    listen("80112002", {this, &PlayerProxy::rNewFuncOpen});
}

void PlayerProxy::rFuncOpenData(const engine::Value& param) {
    if (const auto msg = messageOf<Proto50112001>(param))
        PlayerData::getInstance().funcOpenData.updateFuncOpenList(msg->function_open);
}

void PlayerProxy::rNewFuncOpen(const engine::Value& param) {
    if (const auto msg = messageOf<Proto80112002>(param))
        PlayerData::getInstance().funcOpenData.updateFuncOpenList(msg->function_open);
}

}  // namespace client
