#include "client/net/MsgPacket.h"

#include "client/config/LanUtil.h"
#include "client/net/ByteCode.h"

namespace client {

void MsgPacket::copyReceivedPacket() {
    id = receivedPacket->getTypeId();
    errorCode = receivedPacket->getErrorCode();
    data.data = receivedPacket->getBody();
    assignedMsgStr.reset();
}

std::optional<std::string> MsgPacket::msgStr() const {
    if (assignedMsgStr || !receivedPacket) return assignedMsgStr;
    return LanUtil::toHexString(receivedPacket->write());
}

}  // namespace client
