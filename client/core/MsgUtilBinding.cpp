#include "client/core/MsgUtil.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindMsgUtil(const engine::script::Module& module) {
    using engine::script::Function;
    using engine::script::Table;
    using Listener = const MsgUtil::funcDelegate&;
    using Name = std::string_view;

    module.bindClass<MsgUtil>("MsgUtil")
        .function<&MsgUtil::addEventListener,
                  [](Name name, const Table& table, const Function& function) {
                      return MsgUtil::addEventListener(
                          name, engine::script::makeMethodCallback<const engine::Value&>(table, function));
                  }>("addEventListener")
        .function<static_cast<void (*)(Name, Listener)>(&MsgUtil::removeEventListener),
                  static_cast<void (*)(Name, std::int32_t)>(&MsgUtil::removeEventListener),
                  static_cast<void (*)(Name)>(&MsgUtil::removeEventListener)>("removeEventListener")
        .function<&MsgUtil::removeAllEventListener>("removeAllEventListener")
        .function<&MsgUtil::callFunc>("callFunc")
        .function<&MsgUtil::checkDispose>("checkDispose");
}

}  // namespace client
