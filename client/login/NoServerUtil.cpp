#include "client/login/NoServerUtil.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"

namespace client {

void NoServerUtil::enterGame() {
    MsgUtil::callFunc(EventNames::userInfoComplete);
}

}  // namespace client
