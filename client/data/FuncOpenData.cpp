#include "client/data/FuncOpenData.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/proto/messages/ProtoFunctionOpen.h"
#include "client/world/TownSceneManager.h"

namespace client {

void FuncOpenData::updateFuncOpenList(const ProtoList<ProtoFunctionOpen>& list) {
    engine::ValueList openedFunctionIds;
    for (const ProtoFunctionOpen& function : list) {
        if (function.function_flag != 1)
            _funsOpenDic.erase(function.function_id);
        else if (_funsOpenDic.insert(function.function_id).second)
            openedFunctionIds.emplace_back(function.function_id);
    }
    TownSceneManager::instance().refreshUnlockedConstructions();
    if (!openedFunctionIds.empty())
        MsgUtil::callFunc(EventsDefine::FUNCTION_OPEN_UPDATE, std::move(openedFunctionIds));
}

}  // namespace client
