#include "client/resource/holders/VideoLoadParam.h"

#include "client/resource/UrlManager.h"
#include "client/resource/loader/Work.h"
#include "engine/app/Files.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

namespace client {

void VideoLoadParam::_decodeRes(engine::WebRequest& wwwObj) {
    engine::log::plain("VideoLoadParam _decodeRes url:{}", wwwObj.address());
    if (!wwwObj.bytes().empty()) return BundleLoadParam::_decodeRes(wwwObj);

    // On a phone it went from the content server straight to its place in the local folder.
    const std::string file = UrlManager::ResourcesRootPath() + url;
    const auto work = Work<std::string>::start(unknownLength, [file] { return engine::files::read(file); });
    after(work, [this, work, file] {
        if (isDestroyed()) return;
        if (work->error.empty()) return decode(std::move(work->result));
        engine::log::plain("视频文件不存在 {}", file);
        fail(work->error);
    });
}

void VideoLoadParam::onAssetsRead() {
    const auto assets = _ab->all();
    if (!assets.empty() && dynamic_cast<engine::ClosedAsset*>(assets[0].get())) _videoClip = assets[0];
}

}  // namespace client
