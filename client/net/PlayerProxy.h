#pragma once

#include "client/net/BaseProxy.h"

namespace client {

/// Keeps track of the functions of the game that the player has reached.
class PlayerProxy : public BaseProxy {
public:
    std::string_view name() const override { return "PlayerProxy"; }
    void init() override;

private:
    void rFuncOpenData(const engine::Value& param);
    void rNewFuncOpen(const engine::Value& param);
};

}  // namespace client
