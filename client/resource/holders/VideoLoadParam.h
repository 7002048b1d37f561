#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/video/VideoClip.h"

namespace client {

/// A loaded video: the first asset of a bundle, or a plain video file.
class VideoLoadParam : public BundleLoadParam {
public:
    VideoLoadParam() : BundleLoadParam(CopyToLocalFolder::ifEncrypted) {}

    const engine::Handle<engine::VideoClip>& videoClip() const { return _videoClip; }

    bool checkRes() override { return static_cast<bool>(_videoClip); }
    void Destroy(bool removeAll = false) override;

protected:
    void _decodeRes(engine::WebRequest& webRequest) override;
    void decode(std::string bytes) override;
    void onAssetsLoaded() override;

private:
    engine::Handle<engine::VideoClip> _videoClip;
};

}  // namespace client
