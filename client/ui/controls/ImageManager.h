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

    /// Checks the picture at any address. The answer is the event "CHECKIMG_UPLOAD" with "address|code".
    void checkImgNew(const std::string& path);
    /// Checks a file of this device. Here a picture that is too small has the code 1.
    std::int32_t checkImg(const std::string& path) const;
    std::int32_t checkPic(const engine::Bytes& bytes) const;

    /// Cuts a part out of a file's picture, as PNG. The part is given from the lower left, at the shown size.
    /// A photo of more than 12,000 x 9,000 pixels raises "CHECKIMG_UPLOAD" with the code 1, then throws.
    engine::Bytes cutImage(const std::string& path, std::int32_t showWidth, std::int32_t showHeight,
                           std::int32_t cutLeftX, std::int32_t cutLeftY, std::int32_t cutWidth,
                           std::int32_t cutHeight) const;

private:
    ImageManager() = default;
    void onLoaded(const LoadRequest& request);
};

}  // namespace client
