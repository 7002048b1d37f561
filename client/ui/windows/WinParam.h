#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

namespace client {

/// The argument of the event "WIN_SHOW_HIDE", which opens, closes or toggles a window.
class WinParam : public engine::Shared {
public:
    static constexpr std::int32_t ACTION_AUTO = 0;  ///< toggles the window, as any other number does
    static constexpr std::int32_t ACTION_OPEN = 1;
    static constexpr std::int32_t ACTION_CLOSE = 2;

    WinParam(std::string type, std::int32_t action, engine::Value data)
        : type(std::move(type)), action(action), data(std::move(data)) {}

    static std::shared_ptr<WinParam> getWinParam(std::string type, std::int32_t action = ACTION_AUTO,
                                                 engine::Value data = {}) {
        return engine::make<WinParam>(std::move(type), action, std::move(data));
    }

    std::string type;  ///< the window's name
    std::int32_t action;
    engine::Value data;  ///< passed to the window
};

}  // namespace client
