#include "client/net/MsgPacket.h"

#include "client/config/LanUtil.h"
#include "client/net/ByteCode.h"

namespace client {

void MsgPacket::copyReceivedPacket() {
    id = received->getTypeId();
    errorCode = received->getErrorCode();
    data.data = received->getBody();
    ownMsgStr.reset();
}

std::optional<std::string> MsgPacket::msgStr() const {
    if (ownMsgStr || !received) return ownMsgStr;
    return LanUtil::toHexString(received->write());
}

}  // namespace client
