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

/// A small JSON file, on a server or in the package, that decides how the start goes on. This object must
/// outlive fetch(), so make it a constant.
struct StartFile {
    std::string (*address)();  ///< called again for each try
    int tries;                 ///< each takes up to 6 s; after the first 6 s there is only one more
    std::vector<std::string> numbers;
    std::optional<std::int64_t> ifMissing = {};  ///< the value of a number that the file doesn't have

    /// `content` stays null unless a try brings a JSON object with these whole numbers. Any other answer,
    /// like the page of a captive portal, counts as a failure.
    engine::Routine fetch(engine::Json& content) const;
};

}  // namespace client
