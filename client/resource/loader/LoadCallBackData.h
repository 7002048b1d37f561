#pragma once

#include "client/resource/loader/LoadRequest.h"

#include <memory>
#include <string>
#include <vector>

namespace client {

/// All callers who wait for the file of one path.
struct LoadCallBackStruct {
    std::string url;
    std::vector<Requester> list = {};
    bool isDispose = false;  ///< no caller waits any more; new callers for this path get a new record
};

/// Stores callers who wait for files, and calls them back when LoadManager has loaded their file. The game
/// doesn't use this class. Callbacks may call all functions of this class. Main thread only.
class LoadCallBackData {
public:
    void addRequester(const std::shared_ptr<LoadRequest>& loadRes, const DownCompleteDelegate& completeFun,
                      const engine::Value& customParam = {}, const ErrorDelegate& errorFun = {},
                      const ProcessDelegate& proFun = {});
    /// Removes the first caller with this callback. Returns whether it was the last one for the path.
    bool delRequester(const std::string& url, const DownCompleteDelegate& completeFun);
    bool hasCallBack(const std::string& url) const { return getStructIndex(url) >= 0; }

    void processCallBack(const std::string& url, float progress);
    /// Calls back all callers whose file is loaded.
    void onFrameCompleteCallBack();
    void errorCallBack(const LoadRequest& request);

    /// Index of the record for this path in `structList`, or -1 if nobody waits for the path.
    std::int32_t getStructIndex(const std::string& url) const;

private:
    std::vector<std::shared_ptr<LoadCallBackStruct>> structList;
};

}  // namespace client
