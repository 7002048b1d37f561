#include "client/update/CWebUpdateDown.h"

#include "client/core/GlobalVar.h"
#include "client/resource/UrlManager.h"
#include "client/update/CWebUpdateResMgr.h"
#include "client/update/WebReqState.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/net/Download.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace client {
namespace {

using std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

}  // namespace

CWebUpdateDown::CWebUpdateDown(Entry paramObj, std::int32_t limitSpeed, HttpCompleteDelegate onComplete,
                               HttpCompleteDelegate onError, HttpProgressDelegate onProgress)
    : paramObj(std::move(paramObj)),
      limitRateTime(limitSpeed < 1 ? 0 : 1000.0 / (limitSpeed * 1024.0 / BufferSize)),
      onComplete(std::move(onComplete)),
      onError(std::move(onError)),
      onProgress(std::move(onProgress)) {}

CWebUpdateDown::~CWebUpdateDown() = default;

void CWebUpdateDown::AsyDownLoad(const std::string& serverUrl, const std::string& localDir,
                                 std::int32_t timestamp) {
    localPath = localDir + paramObj->path();
    const std::string address = serverUrl + UrlManager::getVersionTimestamp(timestamp);
    // StartDownLoad() waits for the disk and may have to read a large file.
    engine::background::run([self = self(), address] { self->StartDownLoad(address); });
}

void CWebUpdateDown::StartDownLoad(const std::string& address) {
    bool isDownloadComplete = false;
    try {
        reqState = std::make_unique<WebReqState>(localPath, paramObj, BufferSize,
                                                 CWebUpdateResMgr::getInstance().isRedownload);
        isDownloadComplete = reqState->isDownloadComplete();
        if (!isDownloadComplete)
            engine::Download::start(
                address, {.offset = reqState->length()},
                [self = self()](engine::Download& response) { self->ResponseCallback(response); });
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    if (isDownloadComplete) finish();
}

void CWebUpdateDown::ResponseCallback(engine::Download& response) {
    if (limitRateTime > 0) engine::log::info("有下载速度限制 {} limitRateTime:{}", localPath, limitRateTime);
    std::int64_t receivedSize = 0;
    Milliseconds chunkDuration{0};
    steady_clock::time_point lastChunkTime;
    try {
        reqState->receive(response, [&](std::int64_t chunkSize) {
            if (receivedSize > 0) chunkDuration = steady_clock::now() - lastChunkTime;
            receivedSize += chunkSize;
            onProgress(chunkSize, receivedSize);
            throttle(chunkDuration.count());
            lastChunkTime = steady_clock::now();
        });
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    finish();
}

void CWebUpdateDown::throttle(double chunkMilliseconds) const {
    if (chunkMilliseconds >= limitRateTime) return;
    const auto resumeTime = steady_clock::now() + Milliseconds(limitRateTime - chunkMilliseconds);
    while (steady_clock::now() < resumeTime && !GlobalVar::isAppQuit)
        std::this_thread::sleep_for(
            std::min<Milliseconds>(resumeTime - steady_clock::now(), Milliseconds(50)));
}

void CWebUpdateDown::finish() {
    try {
        reqState->finish();
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    onComplete(paramObj);
}

void CWebUpdateDown::error(const std::string& reason) {
    engine::log::error("*** CWebUpdateDown error : path:{}\nerrorinfo:{}", localPath, reason);
    // When the application quits, the received part of the file stays, so that the next start can continue
    // the download.
    if (reqState && !GlobalVar::isAppQuit) engine::runGuarded(localPath, [this] { reqState->deleteFile(); });
    onError(paramObj);
}

}  // namespace client
