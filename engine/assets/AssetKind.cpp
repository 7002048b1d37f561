#include "engine/assets/AssetKind.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

std::vector<AssetKind>& kinds() {
    static std::vector<AssetKind> list;
    return list;
}

/// True for a name like "walk.animation.json", which contains the kind of the asset. Such a file never counts
/// as a plain ".json" text, even if its kind is unknown.
bool hasKindInName(std::string_view fileName, std::string_view ending) {
    fileName.remove_suffix(ending.size());
    return ending == ".json" && fileName.find('.', fileName.rfind('/') + 1) != fileName.npos;
}

}  // namespace

void AssetKind::add(const AssetKind& kind) {
    const auto known = std::find_if(kinds().begin(), kinds().end(),
                                    [&](const AssetKind& other) { return other.name == kind.name; });
    if (known == kinds().end())
        kinds().push_back(kind);
    else
        *known = kind;
}

const AssetKind* AssetKind::named(std::string_view name) {
    for (const AssetKind& kind : kinds())
        if (kind.name == name) return &kind;
    return nullptr;
}

const AssetKind* AssetKind::ofFile(std::string_view fileName) {
    const AssetKind* best = nullptr;
    std::size_t longest = 0;
    for (const AssetKind& kind : kinds()) {
        std::string_view rest = kind.fileExtensions;
        while (!rest.empty()) {
            const std::string_view ending = rest.substr(0, rest.find(' '));
            rest.remove_prefix(std::min(rest.size(), ending.size() + 1));
            if (ending.size() <= longest || !fileName.ends_with(ending)) continue;
            if (hasKindInName(fileName, ending)) continue;
            longest = ending.size();
            best = &kind;
        }
    }
    return best;
}

}  // namespace engine
