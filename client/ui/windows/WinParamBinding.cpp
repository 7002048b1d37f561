#include "client/ui/windows/WinParam.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindWinParam(const engine::script::Module& module) {
    module.bindClass<WinParam>("WinParam")
        .constructors<WinParam(std::string, std::int32_t, engine::Value)>()
        .function<[](std::string type, std::optional<std::int32_t> action, engine::Value data) {
            return WinParam::getWinParam(std::move(type), action.value_or(WinParam::ACTION_AUTO),
                                         std::move(data));
        }>("getWinParam")
        .field<&WinParam::type>("type")
        .field<&WinParam::action>("action")
        .field<&WinParam::data>("data")
        .constant("ACTION_AUTO", WinParam::ACTION_AUTO)
        .constant("ACTION_OPEN", WinParam::ACTION_OPEN)
        .constant("ACTION_CLOSE", WinParam::ACTION_CLOSE);
}

}  // namespace client
