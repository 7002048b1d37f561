#pragma once

#include "client/proto/messages/ProtoGateRole.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <memory>
#include <utility>
#include <vector>

namespace client {

/// One of the account's roles on a game server, on its way between windows and scripts.
struct GateRole : engine::Shared {
    explicit GateRole(ProtoGateRole data) : data(std::move(data)) {}

    /// The roles in a list of GateRoles, or in a table of the scripts, like GlobalVar.serverRoleData or the
    /// server's reply. Empty for anything else.
    static std::vector<std::shared_ptr<GateRole>> listFrom(const engine::Value& list);

    const ProtoGateRole data;
};

}  // namespace client
