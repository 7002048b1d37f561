#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/data/PlayerHangerItem.h"

#include <memory>
#include <string>

namespace client {

/// Finds things that can be attached to an actor, like a weapon or wings, by their ids.
class PlayerHangerConfig {
public:
    /// Null if "tb_playerHanger" has no row with this id. This check converts an id like "12" to a number.
    static std::shared_ptr<PlayerHangerItem> getHangerItem(const std::string& id);

private:
    static inline Views<PlayerHangerItem, std::string> dic;
};

}  // namespace client
