#pragma once

#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// Checks and crops pictures before the player uploads them. The checks return one of these codes: 0 can be
/// uploaded, 1 too wide or too high, 2 too many bytes, 3 width or height too small, 4 not a readable picture.
/// Main thread only.
class ImageManager : public engine::Permanent {
public:
    static ImageManager& getInstance();

    /// Loads and checks the picture at a full address. Then raises "CHECKIMG_UPLOAD" with "address|code".
    void checkImgNew(const std::string& path);
    /// Checks a file on this device, and returns one of the codes above. But if the picture is too small, the
    /// code is 1 and not 3, because scripts may rely on that.
    std::int32_t checkImg(const std::string& path) const;
    std::int32_t checkPic(const engine::Bytes& bytes) const;

    /// Crops the picture in a file, and returns the result as a PNG file. All sizes and positions refer to
    /// the picture as the player sees it, scaled to showWidth x showHeight, with the origin at the lower
    /// left. Throws an exception if the picture can't be cropped. If a photo has more than 12,000 x 9,000
    /// pixels, this function raises "CHECKIMG_UPLOAD" with the code 1 before that.
    engine::Bytes cutImage(const std::string& path, std::int32_t showWidth, std::int32_t showHeight,
                           std::int32_t cutLeftX, std::int32_t cutLeftY, std::int32_t cutWidth,
                           std::int32_t cutHeight) const;

private:
    ImageManager() = default;
    void onLoaded(const LoadRequest& request);
};

}  // namespace client
