#include "client/resource/loader/LoadCallBackData.h"

#include "client/resource/loader/LoadManager.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

/// Each caller is removed before the call, so that a callback that throws isn't called again.
template <class CallRequester>
void callBackAllRequesters(LoadCallBackStruct& callerRecord, CallRequester callRequester) {
    while (!callerRecord.list.empty()) {
        const Requester requester = std::move(callerRecord.list.front());
        callerRecord.list.erase(callerRecord.list.begin());
        callRequester(requester);
    }
}

}  // namespace

std::int32_t LoadCallBackData::getStructIndex(const std::string& url) const {
    const auto found = std::ranges::find_if(structList, [&](const auto& callerRecord) {
        return callerRecord->url == url && !callerRecord->isDispose;
    });
    return found == structList.end() ? -1 : static_cast<std::int32_t>(found - structList.begin());
}

void LoadCallBackData::addRequester(const std::shared_ptr<LoadRequest>& loadRes,
                                    const DownCompleteDelegate& completeFun, const engine::Value& customParam,
                                    const ErrorDelegate& errorFun, const ProcessDelegate& proFun) {
    std::int32_t index = getStructIndex(loadRes->url());
    if (index < 0) {
        index = static_cast<std::int32_t>(structList.size());
        structList.push_back(std::make_shared<LoadCallBackStruct>(LoadCallBackStruct{loadRes->url()}));
    }
    structList[index]->list.push_back({completeFun, errorFun, proFun, customParam, loadRes});
}

bool LoadCallBackData::delRequester(const std::string& url, const DownCompleteDelegate& completeFun) {
    const std::int32_t index = getStructIndex(url);
    if (index < 0) return false;
    auto& list = structList[index]->list;
    const auto found = std::ranges::find(list, completeFun, &Requester::completeFun);
    if (found != list.end()) list.erase(found);
    return structList[index]->isDispose = list.empty();
}

void LoadCallBackData::processCallBack(const std::string& url, float progress) {
    const std::int32_t index = getStructIndex(url);
    if (index < 0) return;
    const std::vector<Requester> list = structList[index]->list;
    for (const Requester& requester : list) requester.processFun(*requester.loadRes, progress);
}

void LoadCallBackData::onFrameCompleteCallBack() {
    const auto allRecords = structList;
    for (const auto& callerRecord : allRecords) {
        if (!LoadManager::getInstance().hasResource(callerRecord->url)) continue;
        callerRecord->isDispose = true;
        callBackAllRequesters(*callerRecord, [](const Requester& requester) {
            requester.completeFun(*requester.loadRes, requester.customParam);
        });
    }
    std::erase_if(structList, [](const auto& callerRecord) { return callerRecord->isDispose; });
}

void LoadCallBackData::errorCallBack(const LoadRequest& request) {
    const std::int32_t index = getStructIndex(request.url());
    if (index < 0) return;
    const auto callerRecord = structList[index];
    callBackAllRequesters(*callerRecord,
                          [](const Requester& requester) { requester.errorFun(*requester.loadRes); });
    callerRecord->isDispose = true;
}

}  // namespace client
