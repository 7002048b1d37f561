#pragma once

#include "engine/core/Callback.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace client {

class CWebUpdateVo;

/// What the loader asks of its neighbours in the resource store, who in turn load through it. Each of them
/// puts its own function here when it starts; until then the answer is nothing. Main thread only.
struct LoadNeighbours {
    /// The packaged archive that holds a path; empty when it lies there by itself.
    static inline engine::Callback<std::string(const std::string& resName)> getPackFileName;

    /// Keeps a file that came from the content server, if it is what the list promises.
    static inline engine::Callback<void(const std::shared_ptr<CWebUpdateVo>& vo, std::string_view data)>
        SetVoLoadOver;

    /// For how long the player's level keeps a path; 0 or less: as long as the caller says.
    static inline engine::Callback<float(const std::string& url, std::int32_t resType)> getUrlKeepTime;
};

}  // namespace client
