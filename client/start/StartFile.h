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

/// A small JSON file, on a server or in the package, that the client needs to decide how to start. This
/// object must outlive fetch(), so make it a constant.
struct StartFile {
    std::string (*address)();  ///< called again for each try
    int maxTries;              ///< after 6 s without success, there is only one more try
    std::vector<std::string> requiredIntegers;
    std::optional<std::int64_t> defaultForMissingNumbers = {};

    /// Loads the file into `content`, which stays null if all tries fail. An answer that is no JSON object,
    /// for example the login page of a public Wi-Fi, counts as a failure. So does a missing integer without a
    /// default.
    engine::Routine fetch(engine::Json& content) const;
};

}  // namespace client
