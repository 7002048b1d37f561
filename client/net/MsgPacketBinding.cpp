#include "client/net/MsgPacket.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindMsgPacket(const engine::script::Module& module) {
    module.bindClass<MsgPacket>("MsgPacket")
        .constructors<MsgPacket()>()
        .field<&MsgPacket::id>("id")
        .field<&MsgPacket::data>("data")
        .field<&MsgPacket::errorCode>("errno")
        .property<std::optional<std::string>, &MsgPacket::msgStr, &MsgPacket::msgStr>("msgStr");
}

}  // namespace client
