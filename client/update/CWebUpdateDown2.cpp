#include "client/update/CWebUpdateDown2.h"

#include "client/resource/UrlManager.h"
#include "client/update/CWebUpdateDown.h"
#include "client/update/CWebUpdateResMgr.h"
#include "client/update/WebReqState.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/net/Download.h"

#include <algorithm>
#include <utility>

namespace client {

CWebUpdateDown2::CWebUpdateDown2(std::string url, std::shared_ptr<CWebUpdateVo> param,
                                 HttpCompleteDelegate onAllBytesReceived, HttpCompleteDelegate onComplete,
                                 HttpCompleteDelegate onError)
    : url(std::move(url)),
      param(std::move(param)),
      onAllBytesReceived(std::move(onAllBytesReceived)),
      onComplete(std::move(onComplete)),
      onError(std::move(onError)) {}

CWebUpdateDown2::~CWebUpdateDown2() = default;

std::int64_t CWebUpdateDown2::curSize() const {
    return std::min<std::int64_t>(param->size(), loadedSize);
}

void CWebUpdateDown2::AsyDownLoad() {
    // The download starts in the background, because a complete file or a failed request calls back at once.
    // Each callback starts the next file, so many of these in a row would overflow the stack.
    engine::background::run([self = self()] { self->StartDownLoad(); });
}

void CWebUpdateDown2::StartDownLoad() {
    const CWebUpdateResMgr& resMgr = CWebUpdateResMgr::getInstance();
    hasTimedOut = false;
    bool isComplete = false;
    try {
        if (!reqState || resMgr.isRedownload)
            reqState = std::make_unique<WebReqState>(
                UrlManager::ResourcesRootPath() + param->path(), param,
                std::max<std::int32_t>(CWebUpdateDown::BufferSize, 1 << 16), resMgr.isRedownload);
        loadedSize = std::max<std::int64_t>(loadedSize, reqState->length());
        isComplete = reqState->isDownloadComplete();
        if (!isComplete)
            engine::Download::start(
                url + UrlManager::getVersionTimestamp(2),
                {.offset = reqState->length(),
                 .responseTimeout = std::chrono::milliseconds(resMgr.timeout),
                 .readTimeout = std::chrono::milliseconds(resMgr.ReadWriteTimeout)},
                [self = self()](engine::Download& response) { self->ResponseCallback(response); });
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    if (isComplete) finish();
}

void CWebUpdateDown2::ResponseCallback(engine::Download& response) {
    try {
        reqState->receive(response, [this](std::int64_t chunkSize) { loadedSize += chunkSize; });
    } catch (const engine::TimeoutError& failure) {
        hasTimedOut = true;
        return error(failure.what());
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    onAllBytesReceived(self());
    finish();
}

void CWebUpdateDown2::finish() {
    try {
        reqState->finish();
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    onComplete(self());
}

void CWebUpdateDown2::error(const std::string& reason) {
    engine::log::error("***CWebUpdateDown2 error : url:{}\nnerrorinfo:{}", url, reason);
    onError(self());
}

}  // namespace client
