#include "client/net/MsgPacket.h"

#include "client/config/LanUtil.h"
#include "client/net/ByteCode.h"

namespace client {

void MsgPacket::refill() {
    id = received->getTypeId();
    errorCode = received->getErrorCode();
    data.data = received->getBody();
    ownText.reset();
}

std::optional<std::string> MsgPacket::msgStr() const {
    if (ownText || !received) return ownText;
    return LanUtil::toHexString(received->write());
}

}  // namespace client
