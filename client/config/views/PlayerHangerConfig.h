#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/data/PlayerHangerItem.h"

#include <memory>
#include <string>

namespace client {

/// Finds by its id what can hang on an actor, like a weapon or wings.
class PlayerHangerConfig {
public:
    /// None when there is no such row. An id of digits, like "12", finds the row with that number.
    static std::shared_ptr<PlayerHangerItem> getHangerItem(const std::string& id);

private:
    static inline Views<PlayerHangerItem, std::string> dic;
};

}  // namespace client
