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

bool isErrorHidden(std::int32_t error) {
    const bool isLockedFeatureError = error == 1048 || error == 1055 || error == 1056;
    return isLockedFeatureError && PlayerData::getInstance().phpData.no_func_open_tips == 1;
}

/// Shows the player an error and returns its code as a positive number. Until the table of errors is loaded,
/// returns the code unchanged and shows nothing.
std::int32_t showError(std::int32_t msgid, std::int32_t errorCode) {
    if (errorCode >= 0) return errorCode;
    const auto table = ConfigManager::getInstance().getConfig<ErrorCodeConfigData>("error");
    if (!table) return errorCode;
    const std::int32_t error = -std::max(errorCode, -std::numeric_limits<std::int32_t>::max());

    const auto text = table->configs.find(error);
    if (text == table->configs.end())
        OperateAlert::show(fmt::format("error:{}  msgid:{}", error, msgid));
    else if (!isErrorHidden(error))
        OperateAlert::show(engine::isWindows()
                               ? fmt::format("msgid:{} errCode:{} info:{}", msgid, error, text->second)
                               : text->second);

    const bool isKickedOut = error == 1004 || error == 1008;
    if (isKickedOut)
        ConnectionManager::getInstace().errorAlert(LanUtil::getValue(LanUtil::connectionLostTextId), false);
    return error;
}

}  // namespace

void Connection::handler(std::string_view frame) {
    static const auto received = engine::make<ByteCode>();
    static const auto mp = engine::make<MsgPacket>(received);
    received->read(frame);
    mp->copyReceivedPacket();
    MsgUtil::callFunc(EventNames::MSG_TRACE, mp);

    const std::int32_t number = received->getTypeId();
    mp->errorCode = showError(number, received->getErrorCode());
    logShopMessageTime(number);
    LuaMsgList* const handlers = LuaUtil::getLusMsgOperate(number);
    if (handlers && handlers->call(mp)) return;
    MsgUtil::callFunc(fmt::format_int(number).c_str(), received);
}

}  // namespace client
