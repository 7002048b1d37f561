#include "client/config/LanUtil.h"
#include "client/config/tables/ErrorCodeConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/lua/LuaMsgList.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ByteCode.h"
#include "client/net/Connection.h"
#include "client/net/ConnectionManager.h"
#include "client/net/MsgPacket.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/app/Platform.h"

#include <fmt/format.h>

#include <limits>

namespace client {
namespace {

bool isErrorHidden(std::int32_t errorCode) {
    const bool isLockedFeatureError = errorCode == 1048 || errorCode == 1055 || errorCode == 1056;
    return isLockedFeatureError && PlayerData::getInstance().phpData.no_func_open_tips == 1;
}

/// Shows the player an error and returns its code as a positive number. Until the table of errors is loaded,
/// returns the code unchanged and shows nothing.
std::int32_t showError(std::int32_t msgid, std::int32_t errorCode) {
    if (errorCode >= 0) return errorCode;
    const auto table = ConfigManager::getInstance().getConfig<ErrorCodeConfigData>("error");
    if (!table) return errorCode;
    const std::int32_t positiveErrorCode = -std::max(errorCode, -std::numeric_limits<std::int32_t>::max());

    const auto found = table->configs.find(positiveErrorCode);
    if (found == table->configs.end())
        OperateAlert::show(fmt::format("error:{}  msgid:{}", positiveErrorCode, msgid));
    else if (!isErrorHidden(positiveErrorCode))
        OperateAlert::show(engine::isWindows() ? fmt::format("msgid:{} errCode:{} info:{}", msgid,
                                                             positiveErrorCode, found->second)
                                               : found->second);

    const bool isKickedOut = positiveErrorCode == 1004 || positiveErrorCode == 1008;
    if (isKickedOut)
        ConnectionManager::getInstace().errorAlert(LanUtil::getValue(LanUtil::connectionLostTextId), false);
    return positiveErrorCode;
}

}  // namespace

void Connection::handler(std::string_view packetBytes) {
    static const auto receivedPacket = engine::make<ByteCode>();
    static const auto scriptPacket = engine::make<MsgPacket>(receivedPacket);
    receivedPacket->read(packetBytes);
    scriptPacket->copyReceivedPacket();
    MsgUtil::callFunc(EventNames::MSG_TRACE, scriptPacket);

    const std::int32_t messageNumber = receivedPacket->getTypeId();
    scriptPacket->errorCode = showError(messageNumber, receivedPacket->getErrorCode());
    logShopMessageTime(messageNumber);
    LuaMsgList* const handlers = LuaUtil::getLusMsgOperate(messageNumber);
    if (handlers && handlers->call(scriptPacket)) return;
    MsgUtil::callFunc(fmt::format_int(messageNumber).c_str(), receivedPacket);
}

}  // namespace client
