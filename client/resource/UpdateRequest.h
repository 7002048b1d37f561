#pragma once

#include "client/resource/UploadManager.h"

#include <memory>
#include <string>

namespace engine {
class WebRequest;
}

namespace client {

/// A request to the centre server that isn't answered yet. UploadManager keeps it until the answer arrives.
class UpdateRequest : public engine::Shared {
public:
    enum State { pending, failed, done, timedOut };

    UpdateRequest(std::shared_ptr<engine::WebRequest> www, PhpPostCompleteCallBack completeFun,
                  PhpPostErrorCallBack errorFun, engine::Value customParam = {});

    /// When the state is no longer `pending`, resultStr has the answer, or the reason why there is none.
    State isDone();

    const std::shared_ptr<engine::WebRequest> www;
    const PhpPostCompleteCallBack completeFun;
    const PhpPostErrorCallBack errorFun;
    const engine::Value customParam;
    std::string uploadFileName;  ///< path of the local file that is uploaded, if any
    std::string resultStr;

private:
    bool isAnswerCompressed() const;

    const float st;  // real time at which the request was sent
};

}  // namespace client
