#include "client/ui/windows/LoadingScreenData.h"

#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"

#include <utility>

namespace client {

std::shared_ptr<LoadingScreenData> LoadingScreenData::getData(std::int64_t maxValue, std::int64_t curValue,
                                                              std::string str, std::int32_t type) {
    static const auto instance = engine::make<LoadingScreenData>();
    instance->maxValue = maxValue;
    instance->curValue = curValue;
    instance->str = std::move(str);
    instance->type = type;
    isShownByScripts = false;
    return instance;
}

void LoadingScreenData::show(std::int64_t maxValue, std::int64_t curValue, std::string str,
                             std::int32_t type) {
    openWindow(WindowDefine::LoadingScreenWindow, getData(maxValue, curValue, std::move(str), type));
}

void LoadingScreenData::hide() {
    closeWindow(WindowDefine::LoadingScreenWindow);
}

}  // namespace client
