#pragma once

#include "client/resource/UploadManager.h"

#include <memory>
#include <string>

namespace engine {
class WebRequest;
}

namespace client {

/// One post to the centre server that is under way. UploadManager keeps it until it is answered.
class UpdateRequest : public engine::Shared {
public:
    enum State { pending, failed, done, timedOut };

    UpdateRequest(std::shared_ptr<engine::WebRequest> www, PhpPostCompleteCallBack completeFun,
                  PhpPostErrorCallBack errorFun, engine::Value customParam = {});

    /// Once the state isn't `pending` any more, resultStr has the answer, or the reason why there is none.
    State isDone();

    const std::shared_ptr<engine::WebRequest> www;
    const PhpPostCompleteCallBack completeFun;
    const PhpPostErrorCallBack errorFun;
    const engine::Value customParam;
    std::string uploadFileName;  ///< the local file that is uploaded, if any
    std::string resultStr;

private:
    bool isPacked() const;

    const float st;  // real time of the start
};

}  // namespace client
