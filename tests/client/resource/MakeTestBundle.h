#pragma once

#include "engine/core/Zip.h"

#include <string>
#include <vector>

namespace client {

struct BundledFile {
    std::string name;
    std::string kind;
    std::string bytes;
};

inline std::string makeTestBundle(const std::vector<BundledFile>& files) {
    std::string assets;
    std::vector<engine::ContentToZip> members;
    for (const BundledFile& file : files) {
        assets += std::string(assets.empty() ? "" : ",") + R"({"name": ")" + file.name + R"(", "kind": ")" +
                  file.kind + R"(", "file": ")" + file.name + "\"}";
        members.push_back({file.name, file.bytes});
    }
    members.push_back({"bundle.json", R"({"assets": [)" + assets + "]}"});
    return engine::makeZip(members);
}

}  // namespace client
