#pragma once

#include "engine/assets/Asset.h"
#include "engine/assets/AssetKind.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// A video from a bundle. Its bytes stay in their format, mp4 or webm, and are decoded while the video plays.
class VideoClip final : public Asset {
public:
    /// Whether the bytes begin like an mp4 or webm video.
    static bool isVideo(std::string_view bytes);
    static VideoClip& make(std::string name, std::string bytes);
    /// Reads the clip from a bundle. Throws if its bytes don't begin like a video.
    static std::unique_ptr<Asset> read(AssetKind::Source source);

    VideoClip(std::string name, std::string bytes);

private:
    friend class VideoPlayer;

    std::shared_ptr<const std::string> bytes;
};

}  // namespace engine
