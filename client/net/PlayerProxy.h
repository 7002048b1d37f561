#pragma once

#include "client/net/BaseProxy.h"

namespace client {

class Proto50112001;
class Proto80112002;

/// Receives from the game server which features of the game the player has unlocked.
class PlayerProxy : public BaseProxy {
public:
    std::string_view name() const override { return "PlayerProxy"; }
    void init() override;

private:
    void rFuncOpenData(const Proto50112001& message);
    void rNewFuncOpen(const Proto80112002& message);
};

}  // namespace client
