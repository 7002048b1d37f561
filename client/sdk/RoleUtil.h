#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// Reports the role to the platform's SDK when it enters the game. Main thread only.
class RoleUtil : public engine::Permanent {
public:
    /// The report tells when the role was made, which only the centre server knows. It goes out without a
    /// good answer, too.
    static void GetRoleCTime(std::int64_t roleId);

private:
    static void GetTimeComplete(const std::string& text, const engine::Value& roleId);
    static void GetTimeError(const std::string& text, const engine::Value& roleId);

    /// When this one was made, the centre server has told; 0 for none.
    static inline std::int64_t toldRole = 0;
};

}  // namespace client
