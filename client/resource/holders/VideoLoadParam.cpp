#include "client/resource/holders/VideoLoadParam.h"

#include "client/resource/UrlManager.h"
#include "client/resource/loader/BackgroundTask.h"
#include "engine/app/Files.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

#include <utility>

namespace client {

void VideoLoadParam::_decodeRes(engine::WebRequest& webRequest) {
    engine::log::info("VideoLoadParam _decodeRes url:{}", webRequest.address());
    if (!webRequest.bytes().empty()) return BundleLoadParam::_decodeRes(webRequest);

    // On Android the download was stored in the local folder, so the request has no bytes.
    const std::string file = UrlManager::ResourcesRootPath() + url;
    const auto task =
        BackgroundTask<std::string>::start(unknownByteCount, [file] { return engine::files::read(file); });
    runAfter(task, [this, task, file] {
        if (isDestroyed()) return;
        if (task->error.empty()) return decode(std::move(task->result));
        engine::log::info("视频文件不存在 {}", file);
        fail(task->error);
    });
}

void VideoLoadParam::decode(std::string bytes) {
    if (!engine::VideoClip::isVideo(bytes)) return BundleLoadParam::decode(std::move(bytes));
    saveToSd();
    _videoClip = engine::VideoClip::make(url, std::move(bytes));
}

void VideoLoadParam::onAssetsLoaded() {
    const auto assets = _ab->all();
    if (!assets.empty()) _videoClip = dynamic_cast<engine::VideoClip*>(assets[0].get());
}

void VideoLoadParam::Destroy(bool removeAll) {
    BundleLoadParam::Destroy(removeAll);
    if (_videoClip) _videoClip->destroy();
}

}  // namespace client
