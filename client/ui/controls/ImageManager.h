#pragma once

#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// Checks and cuts a picture before a player sends it. The codes: 0 it can be sent, 1 too large, 2 too many
/// bytes, 3 too small, 4 no picture or none that can be read. Main thread only.
class ImageManager : public engine::Permanent {
public:
    static ImageManager& getInstance();

    /// Any address. The answer is the event "CHECKIMG_UPLOAD" with "address|code".
    void checkImgNew(const std::string& path);
    /// A file of this device. Too small is 1 here.
    std::int32_t checkImg(const std::string& path) const;
    std::int32_t checkPic(const engine::Bytes& bytes) const;

    /// A part of a file's picture as it is shown at a size, counted from the lower left, as PNG. Of a photo
    /// with more than 12,000 x 9,000 pixels it throws, after "CHECKIMG_UPLOAD" with the code 1.
    engine::Bytes cutImage(const std::string& path, std::int32_t showWidth, std::int32_t showHeight,
                           std::int32_t cutLeftX, std::int32_t cutLeftY, std::int32_t cutWidth,
                           std::int32_t cutHeight) const;

private:
    ImageManager() = default;
    void onLoaded(const LoadRequest& request);
};

}  // namespace client
