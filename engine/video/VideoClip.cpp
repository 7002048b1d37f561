#include "engine/video/VideoClip.h"

#include "engine/core/Error.h"

#include <algorithm>
#include <array>
#include <utility>

namespace engine {

VideoClip::VideoClip(std::string name, std::string bytes)
    : Asset(std::move(name)), bytes(std::make_shared<const std::string>(std::move(bytes))) {}

bool VideoClip::isVideo(std::string_view bytes) {
    // An mp4 file begins with the length and the name of its first part. A webm file always begins with the
    // same four bytes.
    constexpr std::array<std::string_view, 5> mp4BoxNames{"ftyp", "moov", "mdat", "wide", "free"};
    return bytes.size() > 8 && (std::ranges::find(mp4BoxNames, bytes.substr(4, 4)) != mp4BoxNames.end() ||
                                bytes.starts_with("\x1A\x45\xDF\xA3"));
}

VideoClip& VideoClip::make(std::string name, std::string bytes) {
    return giveToEngine(std::make_unique<VideoClip>(std::move(name), std::move(bytes)));
}

std::unique_ptr<Asset> VideoClip::read(AssetKind::Source source) {
    if (!isVideo(source.bytes)) throw FormatError("it is neither an mp4 nor a webm video");
    return std::make_unique<VideoClip>(source.name, std::move(source.bytes));
}

}  // namespace engine
