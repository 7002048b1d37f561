#include "engine/assets/AssetKind.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

std::vector<AssetKind>& kinds() {
    static std::vector<AssetKind> registeredKinds;
    return registeredKinds;
}

/// True for a name like "walk.animation.json", which contains the kind of the asset. Such a file never counts
/// as a plain ".json" text, even if its kind is unknown.
bool hasKindInName(std::string_view fileName, std::string_view extension) {
    fileName.remove_suffix(extension.size());
    return extension == ".json" && fileName.find('.', fileName.rfind('/') + 1) != fileName.npos;
}

}  // namespace

void AssetKind::add(const AssetKind& kind) {
    const auto existingKind = std::find_if(kinds().begin(), kinds().end(),
                                           [&](const AssetKind& other) { return other.name == kind.name; });
    if (existingKind == kinds().end())
        kinds().push_back(kind);
    else
        *existingKind = kind;
}

const AssetKind* AssetKind::findByName(std::string_view name) {
    for (const AssetKind& kind : kinds())
        if (kind.name == name) return &kind;
    return nullptr;
}

const AssetKind* AssetKind::findByFileName(std::string_view fileName) {
    const AssetKind* bestKind = nullptr;
    std::size_t longestExtensionSize = 0;
    for (const AssetKind& kind : kinds()) {
        std::string_view remainingExtensions = kind.fileExtensions;
        while (!remainingExtensions.empty()) {
            const std::string_view extension = remainingExtensions.substr(0, remainingExtensions.find(' '));
            remainingExtensions.remove_prefix(std::min(remainingExtensions.size(), extension.size() + 1));
            if (extension.size() <= longestExtensionSize || !fileName.ends_with(extension)) continue;
            if (hasKindInName(fileName, extension)) continue;
            longestExtensionSize = extension.size();
            bestKind = &kind;
        }
    }
    return bestKind;
}

}  // namespace engine
