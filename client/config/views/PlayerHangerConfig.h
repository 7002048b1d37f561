#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/data/PlayerHangerItem.h"

#include <memory>
#include <string>

namespace client {

/// Finds things that can be attached to an actor, like a weapon or wings, by their ids.
class PlayerHangerConfig {
public:
    /// Null if "tb_playerHanger" has no row with this id. For the id "12", this check looks for the number
    /// 12, but the result reads the row whose key is the text "12".
    static std::shared_ptr<PlayerHangerItem> getHangerItem(const std::string& id);

private:
    static inline RowViews<PlayerHangerItem, std::string> dic;
};

}  // namespace client
