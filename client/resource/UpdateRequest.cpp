#include "client/resource/UpdateRequest.h"

#include "client/resource/ZipManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr float maxSecondsToAnswer = 10;

}  // namespace

UpdateRequest::UpdateRequest(std::shared_ptr<engine::WebRequest> www, PhpPostCompleteCallBack completeFun,
                             PhpPostErrorCallBack errorFun, engine::Value customParam)
    : www(std::move(www)),
      completeFun(std::move(completeFun)),
      errorFun(std::move(errorFun)),
      customParam(std::move(customParam)),
      st(engine::realTime()) {}

UpdateRequest::State UpdateRequest::isDone() {
    if (!www->isDone()) {
        if (engine::realTime() - st <= maxSecondsToAnswer) return pending;
        engine::log::info("isDone:ot");
        resultStr = "upload time out";
        return timedOut;
    }
    if (!www->error().empty()) {
        resultStr = www->error();
        engine::log::info("isDone:error {} \n {}", www->address(), resultStr);
        return failed;
    }
    try {
        resultStr = isAnswerCompressed() ? ZipManager::unGZipString(www->bytes()) : www->text();
        return done;
    } catch (const engine::FormatError&) {
        resultStr = "Error decompressing byte array";
        return failed;
    }
}

bool UpdateRequest::isAnswerCompressed() const {
    return UploadManager::responseByGZip &&
           std::ranges::any_of(UploadManager::GzipDecompressUrls, [this](const std::string& url) {
               return www->address().find(url) != std::string::npos;
           });
}

}  // namespace client
