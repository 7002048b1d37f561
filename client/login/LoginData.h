#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// The game server of one scene.
struct SceneAddressVo {
    std::string address;
    std::string domain;
    std::int32_t port = 0;
    std::int32_t scene_id = 0;
};

/// Where the gateway sends the player. Main thread only.
struct LoginData {
    static void clearAddress() { addressList.clear(); }

    static inline std::vector<SceneAddressVo> addressList;
};

}  // namespace client
