#include "client/ui/windows/OperateAlert.h"

#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Log.h"

namespace client {

void OperateAlert::show(const std::string& msg, const std::string& bg, std::int32_t pos) {
    // The text fades from light green to green and has a dark green outline.
    show(msg, bg, pos, "4288348053", "4279163169", "4279180818");
}

void OperateAlert::show(const std::string& msg, const std::string& bg, std::int32_t pos,
                        const std::string& topColor, const std::string& bottomColor,
                        const std::string& effectColor) {
    const auto toast = engine::make<MsgStruct>();
    toast->msg = msg;
    toast->bgStyle = bg;
    toast->showpos = pos;
    toast->topColor = topColor;
    toast->bottomColor = bottomColor;
    toast->effectColor = effectColor;
    engine::log::info("the player reads: {}", msg);
    openWindow(WindowDefine::OperateAlertWindow, toast);
}

}  // namespace client
