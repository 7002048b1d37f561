#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/data/PlayerHangerItem.h"

#include <memory>
#include <string>

namespace client {

/// What can hang on an actor, by ids.
class PlayerHangerConfig {
public:
    /// None when there is no such row. An id that is a number finds the row of that number.
    static std::shared_ptr<PlayerHangerItem> getHangerItem(const std::string& id);

private:
    static inline Views<PlayerHangerItem, std::string> dic;
};

}  // namespace client
