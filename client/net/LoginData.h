#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace client {

/// The address of the game server that runs one scene.
struct SceneAddressVo {
    std::string address;
    std::string domain;
    std::int32_t port = 0;
    std::int32_t scene_id = 0;
};

/// Addresses of the servers that the player logs in to. Main thread only.
struct LoginData {
    static void addAddress(SceneAddressVo address) { addressList.push_back(std::move(address)); }
    /// Returns std::nullopt if the scene has no server of its own.
    static std::optional<SceneAddressVo> getAddress(std::int32_t sceneId) {
        const auto found = std::ranges::find(addressList, sceneId, &SceneAddressVo::scene_id);
        return found == addressList.end() ? std::nullopt : std::optional(*found);
    }
    static void clearAddress() { addressList.clear(); }

    static inline std::vector<SceneAddressVo> addressList;
    static inline std::int32_t gatewayPort = 6010;  ///< port of the chosen server's gateway
};

}  // namespace client
