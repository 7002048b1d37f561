#pragma once

#include "engine/core/Log.h"
#include "engine/core/Shared.h"

#include <string>

namespace client {

/// A short message that goes by itself. So far only the log shows it.
class OperateAlert : public engine::Permanent {
public:
    static void show(const std::string& msg) { engine::log::plain("the player reads: {}", msg); }
};

}  // namespace client
