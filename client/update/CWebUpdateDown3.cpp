#include "client/update/CWebUpdateDown3.h"

#include "client/core/GlobalVar.h"
#include "client/resource/UrlManager.h"
#include "client/update/CWebUpdateResMgr.h"
#include "client/update/WebReqState.h"
#include "engine/core/Log.h"
#include "engine/net/Download.h"

namespace client {

CWebUpdateDown3::CWebUpdateDown3(engine::VoidCallback onComplete, engine::VoidCallback onError)
    : onComplete(std::move(onComplete)), onError(std::move(onError)) {}

CWebUpdateDown3::~CWebUpdateDown3() = default;

void CWebUpdateDown3::AsyDownLoad(const std::string& serverUrl, const std::string& localPath,
                                  const std::string& packageVersion) {
    address = serverUrl + UrlManager::versionTimestamp;
    try {
        reqState = std::make_unique<WebReqState>(localPath, packageVersion, AppBufferSize,
                                                 CWebUpdateResMgr::getInstance().isRedownload);
        start();
    } catch (const std::exception& failure) {
        error(failure.what());
    }
}

void CWebUpdateDown3::start() {
    _oldDownTotal = reqState->length();
    const auto self = std::static_pointer_cast<CWebUpdateDown3>(shared_from_this());
    engine::Download::start(address, {.offset = _oldDownTotal},
                            [self](engine::Download& response) { self->ResponseCallback(response); });
}

void CWebUpdateDown3::ResponseCallback(engine::Download& response) {
    try {
        if (response.status() == 416 && _oldDownTotal > 0) {
            // Status 416: the server's file isn't longer than the part that an earlier run has received. That
            // part can't be checked, because the package is in no list of files. So the download restarts.
            reqState->deleteReceivedBytes();
            return start();
        }
        if (response.status() == 200) _oldDownTotal = 0;
        _total = response.contentLength().value_or(0);
        reqState->receive(response, [this](std::int64_t chunkSize) { _length += chunkSize; });
        reqState->finish();
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    onComplete();
}

void CWebUpdateDown3::error(const std::string& reason) {
    const std::int64_t percent = total() > 0 ? length() * 100 / total() : 0;
    engine::log::error("***CWebUpdateDown3 error path:{} , progress {}%  \nerrorinfo:{}", address, percent,
                       reason);
    // When the application quits, the received part of the file stays, so that the next start can continue
    // the download.
    if (reqState && !GlobalVar::isAppQuit) engine::runGuarded(address, [this] { reqState->deleteFile(); });
    onError();
}

}  // namespace client
