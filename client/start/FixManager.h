#pragma once

#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace client {

/// The patch of the client's own code: fetches it, keeps it and loads it at the next chance. It lies in the
/// local folder with its version, "codeVersion.txt", and its signature, "codeSign.txt", and counts only while
/// the three fit together. Main thread only.
class FixManager : public engine::Permanent {
public:
    static FixManager& getInstance();

    /// Below the resource folder, on the content server and here.
    static constexpr const char* PATCH_FILE_NAME = "/Tolk/Assembly-Vorn_test.patch.bytes";

    /// Of the patch that is kept; none without one.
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
