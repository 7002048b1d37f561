#pragma once

#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace client {

/// Fetches, keeps and loads the patch of the client's own code. The patch lies in the local folder with its
/// version, "codeVersion.txt", and its signature, "codeSign.txt". It is used only if the three fit together.
/// Main thread only.
class FixManager : public engine::Permanent {
public:
    static FixManager& getInstance();

    /// The path of the patch below the resource folder, on the content server and on this device.
    static constexpr const char* PATCH_FILE_NAME = "/Tolk/Assembly-Vorn_test.patch.bytes";

    /// The version of the patch that is kept; none without a patch.
    std::optional<std::int64_t> localVersion() const;

    /// Replaces the patch that is kept, if the server gives one that the publisher has signed for this
    /// version, and if there is room for it. Otherwise the old one stays in use.
    engine::Routine downloadNewestPatch(std::int64_t version, std::string signature);

    /// Loads the patch that is kept. One that isn't the publisher's is deleted.
    void checkFixPatch();

private:
    FixManager() = default;
};

}  // namespace client
