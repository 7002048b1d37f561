#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/data/PlayerHangerItem.h"

#include <memory>
#include <string>

namespace client {

/// Finds things that can be attached to an actor, like a weapon or wings, by their ids.
class PlayerHangerConfig {
public:
    /// Null if there is no such row. To check this, an id of digits, like "12", is converted to a number.
    static std::shared_ptr<PlayerHangerItem> getHangerItem(const std::string& id);

private:
    static inline Views<PlayerHangerItem, std::string> dic;
};

}  // namespace client
