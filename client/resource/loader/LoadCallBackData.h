#pragma once

#include "client/resource/loader/LoadRequest.h"

#include <memory>
#include <string>
#include <vector>

namespace client {

/// Those who wait for one path.
struct LoadCallBackStruct {
    std::string url;
    std::vector<Requester> list = {};
    bool isDispose = false;  ///< finished; the path may have a newer record
};

/// Groups callers by path, for a class that calls them back itself instead of leaving that to the loader.
/// Callbacks may use all of it. Main thread only.
class LoadCallBackData {
public:
    void addRequester(const std::shared_ptr<LoadRequest>& loadRes, const DownCompleteDelegate& completeFun,
                      const engine::Value& customParam = {}, const ErrorDelegate& errorFun = {},
                      const ProcessDelegate& proFun = {});
    /// Removes the first caller with this callback. Returns whether it was the last one for the path.
    bool delRequester(const std::string& url, const DownCompleteDelegate& completeFun);
    bool hasCallBack(const std::string& url) const { return getStructIndex(url) >= 0; }

    void processCallBack(const std::string& url, float progress);
    /// Calls back everybody whose file the loader has.
    void onFrameCompleteCallBack();
    void errorCallBack(const LoadRequest& param);

    /// -1 when nobody waits for the path.
    std::int32_t getStructIndex(const std::string& url) const;

private:
    std::vector<std::shared_ptr<LoadCallBackStruct>> structList;
};

}  // namespace client
