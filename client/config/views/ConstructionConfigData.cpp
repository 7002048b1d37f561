#include "client/config/views/ConstructionConfigData.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/resource/UrlManager.h"
#include "client/ui/windows/WinParam.h"

namespace client {

bool ConstructionConfigData::canShow() const {
    return unOpenShow() == 1 || unOpenShow() == 2 ||
           PlayerData::getInstance().funcOpenData.checkFuncOpenById(openFunId());
}

std::string ConstructionConfigData::lightMapPath(const std::string& file) {
    return file.empty() ? "" : UrlManager::fixFileSuffix("/model/constructions/" + file);
}

void ConstructionConfigData::showClickInfo() const {
    constexpr std::int32_t openWindowClickType = 1, raiseEventClickType = 2;
    if (param().empty()) return;
    if (clickType() == openWindowClickType)
        MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam(param(), WinParam::ACTION_OPEN));
    if (clickType() == raiseEventClickType) MsgUtil::callFunc(param(), structreId());
}

}  // namespace client
