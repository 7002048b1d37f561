#include "client/core/ChatUtil.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindChatUtil(const engine::script::Module& module) {
    module.bindClass<ChatUtil>("ChatUtil")
        .function<&ChatUtil::getCheckLenth>("getCheckLenth")
        .function<&ChatUtil::CheckInput>("CheckInput")
        .function<&ChatUtil::getFilterStr>("getFilterStr")
        .function<&ChatUtil::getRegExp>("getRegExp")
        .function<&ChatUtil::checkStringisChineseReg>("checkStringisChineseReg")
        .constant("maxChatLength", ChatUtil::maxChatLength)
        .variable<&ChatUtil::maxChatFace>("maxChatFace")
        .variable<&ChatUtil::chatSpriteArray>("chatSpriteArray")
        .variable<&ChatUtil::FriendIdList>("FriendIdList");
}

}  // namespace client
