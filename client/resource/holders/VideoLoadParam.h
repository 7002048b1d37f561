#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/assets/Asset.h"

namespace client {

/// A video.
class VideoLoadParam : public BundleLoadParam {
public:
    VideoLoadParam() : BundleLoadParam(LocalCopy::ofEnciphered) {}

    /// Still closed: the engine has no video yet.
    const engine::Handle<engine::Asset>& videoClip() const { return _videoClip; }

protected:
    void _decodeRes(engine::WebRequest& wwwObj) override;
    void onAssetsRead() override;

private:
    engine::Handle<engine::Asset> _videoClip;
};

}  // namespace client
