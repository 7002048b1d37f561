#include "client/lua/LuaMsgList.h"
#include "client/lua/LuaUtil.h"
#include "client/lua/ProtolBuffer.h"
#include "client/net/ByteCode.h"
#include "client/net/ConnectionManager.h"
#include "client/net/MsgPacket.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/script/Caller.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace client {
namespace {

constexpr std::int32_t heartbeatMessageId = 10100005;

std::unordered_map<std::int32_t, LuaMsgList>& msgDic() {
    static auto& lists = *new std::unordered_map<std::int32_t, LuaMsgList>;
    return lists;
}

void addMessageHandler(std::int32_t msgid, LuaMsgStruct handler) {
    // A handler that can't be called would fail at each packet and prevent the calls of later handlers.
    if (!handler.ltable || (!handler.luaFun && handler.funName.empty())) {
        // Usually the script has misspelt a name, which gives nil.
        const std::string scriptPosition = engine::script::callerLocation();
        if (engine::isWindows())
            engine::log::error("{}add msg empty:{}", scriptPosition, msgid);
        else
            engine::log::warn("{}add msg empty:{}", scriptPosition, msgid);
        return;
    }
    msgDic()[msgid].add(std::move(handler));
}

}  // namespace

void LuaUtil::addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable,
                        const engine::script::Function& luaFun, bool disVn) {
    addMessageHandler(msgid, {.luaFun = luaFun, .funName = {}, .ltable = ltable, .disVn = disVn});
}

void LuaUtil::addLuaMsg(std::int32_t msgid, const engine::script::Table& ltable, const std::string& funName,
                        bool disVn) {
    addMessageHandler(msgid, {.luaFun = {}, .funName = funName, .ltable = ltable, .disVn = disVn});
}

LuaMsgList* LuaUtil::getLusMsgOperate(std::int32_t msgid) {
    const auto found = msgDic().find(msgid);
    return found == msgDic().end() ? nullptr : &found->second;
}

void LuaUtil::sendSocket(std::int32_t socketType) {
    ConnectionManager& connections = ConnectionManager::getInstace();
    const auto connection = connections.getConnection(std::max(socketType, Connection::MAIN_SOCKET));
    const std::int32_t msgid = ProtolBuffer::msgid;
    if (!ProtolBuffer::data) return connection->sendMsg(BaseCmd{msgid});

    const std::string body = std::exchange(ProtolBuffer::data, std::nullopt)->data;
    const bool isConnected = connection->isConnect();
    const std::int32_t result = connection->sendBytes(msgid, body);
    engine::log::info("LuaUtile sendSocket result = {} socketType = {} msgid {}",
                      isConnected ? std::to_string(result) : "no line", socketType, msgid);
    if (result == -1 && msgid != heartbeatMessageId) connections.CachingSendMsgData(body, msgid);
}

std::shared_ptr<MsgPacket> LuaUtil::decodeProtoBufByteArray(std::string_view bytes) {
    if (bytes.empty()) return nullptr;
    const auto receivedPacket = engine::make<ByteCode>();
    receivedPacket->read(bytes);
    auto packet = engine::make<MsgPacket>();
    packet->id = receivedPacket->getTypeId();
    packet->errorCode = receivedPacket->getErrorCode();
    packet->data.data = receivedPacket->getBody();
    return packet;
}

}  // namespace client
