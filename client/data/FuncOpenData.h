#pragma once

#include "client/proto/ProtoList.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <unordered_set>

namespace client {

class ProtoFunctionOpen;

/// The features of the game, like the arena, that the player has unlocked.
class FuncOpenData : public engine::Permanent {
public:
    /// Stores which features of the server's list are open. Also shows or removes the buildings of the town
    /// that depend on them. If some features are newly open, raises the event "FUNCTION_OPEN_UPDATE" with
    /// their ids.
    void updateFuncOpenList(const ProtoList<ProtoFunctionOpen>& list);

    bool checkFuncOpenById(std::int32_t id) const { return _funsOpenDic.contains(id); }

    /// Called at the logout, because the next player may have unlocked fewer features.
    void clear() { _funsOpenDic.clear(); }

private:
    std::unordered_set<std::int32_t> _funsOpenDic;
};

}  // namespace client
