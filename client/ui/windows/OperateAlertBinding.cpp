#include "client/ui/windows/OperateAlert.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindOperateAlert(const engine::script::Module& module) {
    using Text = const std::string&;
    constexpr auto showWithoutColours = static_cast<void (*)(Text, Text, std::int32_t)>(&OperateAlert::show);

    module.bindClass<OperateAlert>("OperateAlert")
        .function<[](Text msg) { OperateAlert::show(msg); },
                  [](Text msg, Text bg) { OperateAlert::show(msg, bg); }, showWithoutColours,
                  static_cast<void (*)(Text, Text, std::int32_t, Text, Text, Text)>(&OperateAlert::show)>(
            "show")
        .function<showWithoutColours>("showReward")
        .constant("LEFT_BUTTOM_POS", OperateAlert::LEFT_BUTTOM_POS)
        .constant("BOTTOM_POS", OperateAlert::BOTTOM_POS);
}

}  // namespace client
