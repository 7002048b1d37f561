#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/data/PlayerHangerItem.h"

#include <memory>
#include <string>

namespace client {

/// Finds things that can be attached to an actor, like a weapon or wings, by their ids.
class PlayerHangerConfig {
public:
    /// Null if there is no such row. An id of digits, like "12", finds the row with that number.
    static std::shared_ptr<PlayerHangerItem> getHangerItem(const std::string& id);

private:
    static inline Views<PlayerHangerItem, std::string> dic;
};

}  // namespace client
