#include "client/resource/holders/VideoLoadParam.h"

#include "client/resource/UrlManager.h"
#include "client/resource/loader/Work.h"
#include "engine/app/Files.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

#include <utility>

namespace client {

void VideoLoadParam::_decodeRes(engine::WebRequest& wwwObj) {
    engine::log::plain("VideoLoadParam _decodeRes url:{}", wwwObj.address());
    if (!wwwObj.bytes().empty()) return BundleLoadParam::_decodeRes(wwwObj);

    // On Android the download was written straight into the local folder, so the request has no bytes.
    const std::string file = UrlManager::ResourcesRootPath() + url;
    const auto work =
        Work<std::string>::start(unknownByteCount, [file] { return engine::files::read(file); });
    after(work, [this, work, file] {
        if (isDestroyed()) return;
        if (work->error.empty()) return decode(std::move(work->result));
        engine::log::plain("视频文件不存在 {}", file);
        fail(work->error);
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
