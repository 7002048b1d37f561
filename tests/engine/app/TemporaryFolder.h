#pragma once

#include "engine/app/Files.h"

#include <cstdlib>
#include <filesystem>
#include <string>

namespace engine {

/// An empty folder that is deleted at the end of the test.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string pattern = std::filesystem::temp_directory_path() / "test-XXXXXX";
        if (!mkdtemp(pattern.data())) throw FileError("no temporary folder");
        path = pattern;
    }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::string operator/(const std::string& name) const { return path + "/" + name; }

    std::string path;
};

}  // namespace engine
