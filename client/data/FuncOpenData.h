#pragma once

#include "client/proto/ProtoList.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <unordered_set>

namespace client {

class ProtoFunctionOpen;

/// Which functions of the game, like the arena, the player has reached.
class FuncOpenData : public engine::Permanent {
public:
    /// Takes over from the server which of these functions are open. Shows and removes the buildings of the
    /// town that depend on them. The event "FUNCTION_OPEN_UPDATE" has the ids of the newly opened ones.
    void updateFuncOpenList(const ProtoList<ProtoFunctionOpen>& list);

    bool checkFuncOpenById(std::int32_t id) const { return _funsOpenDic.contains(id); }

    /// Called at the logout, because the next player may have reached less.
    void clear() { _funsOpenDic.clear(); }

private:
    std::unordered_set<std::int32_t> _funsOpenDic;
};

}  // namespace client
