#pragma once

#include "client/proto/messages/ProtoGateRole.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <memory>
#include <utility>
#include <vector>

namespace client {

/// One of the account's roles on a game server, in the form in which windows and scripts exchange it.
struct GateRole : engine::Shared {
    explicit GateRole(ProtoGateRole data) : data(std::move(data)) {}

    /// Reads the roles from a list of GateRoles, or from a Lua table like GlobalVar.serverRoleData or the
    /// server's reply. The result is empty for any other value.
    static std::vector<std::shared_ptr<GateRole>> readRoles(const engine::Value& list);

    const ProtoGateRole data;
};

}  // namespace client
