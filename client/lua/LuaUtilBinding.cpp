#include "client/lua/LuaUtilParts.h"
#include "client/net/MsgPacket.h"

namespace client {
namespace {

using engine::script::Function;
using engine::script::Table;

template <class Handler>
void addLuaMsg(std::int32_t msgid, const Table& ltable, const Handler& handler) {
    LuaUtil::addLuaMsg(msgid, ltable, handler, false);
}
template <class Handler>
void addLuaMsgWith(std::int32_t msgid, const Table& ltable, const Handler& handler, bool disVn) {
    LuaUtil::addLuaMsg(msgid, ltable, handler, disVn);
}

}  // namespace

void bindLuaUtil(const engine::script::Module& module) {
    LuaUtilBinding luaUtil = module.bindClass<LuaUtil>("LuaUtil");
    luaUtil
        .function<&addLuaMsg<Function>, &addLuaMsg<std::string>, &addLuaMsgWith<Function>,
                  &addLuaMsgWith<std::string>>("addLuaMsg")
        .function<&LuaUtil::sendSocket>("sendSocket")
        .function<&LuaUtil::decodeProtoBufByteArray>("decodeProtoBufByteArray")
        .function<&LuaUtil::relogin>("relogin")
        .function<&LuaUtil::reconnectLoginOut>("reconnectLoginOut")
        .function<&LuaUtil::setValue>("setValue");
    bindSounds(luaUtil);
    bindUiItems(luaUtil);
    bindVideos(luaUtil);
}

}  // namespace client
