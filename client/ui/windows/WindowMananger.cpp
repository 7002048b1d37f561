#include "client/ui/windows/WindowMananger.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/core/Log.h"

namespace client {

WindowMananger& WindowMananger::getInstance() {
    static WindowMananger& instance = *new WindowMananger;
    return instance;
}

void WindowMananger::init() {
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, {this, &WindowMananger::onWinShowHide});
}

void WindowMananger::onWinShowHide(const engine::Value& param) {
    const auto window = param.asShared<WinParam>();
    if (!window) return;
    const bool opens = window->action == WinParam::ACTION_OPEN ||
                       (window->action != WinParam::ACTION_CLOSE && !isWindowShowing(window->type));
    if (opens)
        openWindow(window->type, window->data);
    else if (showList.erase(window->type))
        engine::log::plain("{} closes", window->type);
}

void WindowMananger::openWindow(const std::string& winName, const engine::Value& data) {
    const bool isNew = showList.insert_or_assign(winName, data).second;
    if (const auto tips = data.asShared<TipsData>())
        engine::log::plain("{} asks: {}", winName, tips->des);
    else if (isNew)
        engine::log::plain("{} opens", winName);
}

bool WindowMananger::pressTips(Button button) {
    const auto box = showList.find(messageBox);
    const auto tips = box == showList.end() ? nullptr : box->second.asShared<TipsData>();
    if (!tips || (tips->type != 1 && !(tips->type == 2 && button == Button::confirm))) return false;
    showList.erase(box);
    (button == Button::confirm ? tips->onSubClick : tips->onCancelClick)(tips);
    return true;
}

}  // namespace client
