#pragma once

#include "engine/scene/Routine.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class Json;
}

namespace client {

/// A small JSON file that decides how the start goes on, on a server or in the package. Made once for the
/// whole run.
struct StartFile {
    std::string (*address)();  ///< asked anew for each try
    int tries;                 ///< of 6 s at most; once so much has passed only one more
    std::vector<std::string> numbers;
    std::optional<std::int64_t> ifMissing = {};  ///< counts for a number that isn't there

    /// `content` stays null unless a try brings a JSON object with these whole numbers: whatever else
    /// answers, like the page of a captive portal, has failed.
    engine::Routine fetch(engine::Json& content) const;
};

}  // namespace client
