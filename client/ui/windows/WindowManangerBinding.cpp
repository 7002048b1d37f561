#include "client/ui/windows/WindowMananger.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"
#include "engine/ui/UiRect.h"

namespace client {
namespace {

void returnToPool(const engine::Transform* transform) {
    if (transform) WindowMananger::returnToPool(*transform);
}

void resetChildParent(const engine::Transform& transform) {
    engine::UiRect::tellParentChanged(transform.object());
}

}  // namespace

void bindWindowMananger(const engine::script::Module& module) {
    using Names = const std::vector<std::string>&;

    module.bindClass<WindowMananger>("WindowMananger")
        .function<&WindowMananger::getInstance>("getInstance")
        .method<&WindowMananger::addLuaWindow>("addLuaWindow")
        .method<&WindowMananger::setWinTable>("setWinTable")
        .method<&WindowMananger::isWindowShowing>("isWindowShowing")
        .method<&WindowMananger::inMainMenu>("inMainMenu")
        .method<&WindowMananger::closeTopWindow>("closeTopWindow")
        .method<&WindowMananger::removeAllWindow>("removeAllWindow")
        .method<&WindowMananger::hideOtherWindow>("hideOtherWindow")
        .method<[](WindowMananger& windows, Names names) { windows.setWindowVisible(names, false); }>(
            "setWindowVisibleFalse")
        .method<static_cast<void (WindowMananger::*)(Names, bool)>(&WindowMananger::setWindowVisible)>(
            "setWindowVisible")
        .method<&WindowMananger::setAllInvisible>("setAllInvisible")
        .method<&WindowMananger::restoreVisible>("restoreVisible")
        .method<&WindowMananger::updateMaskBgShowHide>("updateMaskBgShowHide")
        // Scripts may call these two functions on an instance or on the class.
        .method<[](WindowMananger&, const engine::Transform* transform) { returnToPool(transform); }>(
            "returnToPool")
        .function<&returnToPool>("returnToPool")
        .method<[](WindowMananger&, const engine::Transform& transform) { resetChildParent(transform); }>(
            "resetChildParent")
        .function<&resetChildParent>("resetChildParent")
        // The names of the shown windows, the latest last, but before open message boxes.
        .getter<&WindowMananger::shownWindowNames>("showList")
        // If a script changes one of these values, WindowMananger soon fits the windows to the screen again.
        .field<&WindowMananger::curScreenWidth>("curScreenWidth")
        .field<&WindowMananger::curScreenHeight>("curScreenHeight");
}

}  // namespace client
