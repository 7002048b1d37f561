#pragma once

#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace client {

/// Downloads, stores and loads the patch of the client's own code. The patch lies in the local folder with
/// its version, "codeVersion.txt", and its signature, "codeSign.txt". It is used only if the signature fits
/// and "codeVersion.txt" has no higher version than the signature. Main thread only.
class FixManager : public engine::Permanent {
public:
    static FixManager& getInstance();

    /// The path of the patch below the resource folder, on the content server and on this device.
    static constexpr const char* PATCH_FILE_NAME = "/Tolk/Assembly-Vorn_test.patch.bytes";

    /// The version of the stored patch; std::nullopt if there is none.
    std::optional<std::int64_t> storedPatchVersion() const;

    /// Downloads the patch with this version, and replaces the stored one. If the publisher's signature is
    /// wrong or the disk is full, the old patch stays in use.
    engine::Routine downloadNewestPatch(std::int64_t version, std::string signature);

    /// Loads the stored patch, or deletes it if it isn't the publisher's.
    void checkFixPatch();

private:
    FixManager() = default;
};

}  // namespace client
