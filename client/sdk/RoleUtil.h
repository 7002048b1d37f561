#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// Reports the role to the platform's SDK when it enters the game. Main thread only.
class RoleUtil : public engine::Permanent {
public:
    /// Asks the centre server when the role was made, and then sends the report, which has this time. The
    /// report is also sent when the request fails.
    static void GetRoleCTime(std::int64_t roleId);

private:
    static void GetTimeComplete(const std::string& text, const engine::Value& roleId);
    static void GetTimeError(const std::string& text, const engine::Value& roleId);

    /// The role whose time SDKInterface::CreateRoleTime has from the centre server; 0 is none.
    static inline std::int64_t createTimeRoleId = 0;
};

}  // namespace client
