#include "engine/core/Error.h"
#include "engine/image/Image.h"
#include "tools/pack/Packing.h"

#include <turbojpeg.h>

#include <memory>

namespace tools {
namespace {

constexpr int quality = 90;

}  // namespace

std::string makeJpeg(const engine::Image& image) {
    const std::unique_ptr<void, decltype(&tjDestroy)> compressor(tjInitCompress(), &tjDestroy);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    const int status = tjCompress2(compressor.get(), image.data().data(), image.width(), 0, image.height(),
                                   TJPF_RGBX, &bytes, &size, TJSAMP_444, quality, TJFLAG_BOTTOMUP);
    const std::unique_ptr<unsigned char, decltype(&tjFree)> owner(bytes, &tjFree);
    if (status != 0) throw engine::Error("JPEG: {}", tjGetErrorStr2(compressor.get()));
    return {reinterpret_cast<const char*>(bytes), size};
}

}  // namespace tools
