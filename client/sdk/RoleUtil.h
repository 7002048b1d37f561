#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// Reports the role to the platform's SDK when it enters the game. Main thread only.
class RoleUtil : public engine::Permanent {
public:
    /// Requests from the centre server when the role was created, and then sends the report, which contains
    /// this time. The report is also sent if the request fails, but not if the answer is empty.
    static void GetRoleCTime(std::int64_t roleId);

private:
    static void GetTimeComplete(const std::string& text, const engine::Value& roleId);
    static void GetTimeError(const std::string& text, const engine::Value& roleId);

    /// Id of the role whose SDKInterface::CreateRoleTime the centre server has sent. 0 if it hasn't sent any.
    static inline std::int64_t roleIdWithKnownCreateTime = 0;
};

}  // namespace client
