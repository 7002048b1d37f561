#include "client/resource/ZipManager.h"

#include "engine/core/Encoding.h"
#include "engine/core/Gzip.h"

namespace client {

std::string ZipManager::unGZipString(std::string_view compressedText) {
    return engine::fromUtf8(engine::gunzip(compressedText, maxBytes));
}

}  // namespace client
