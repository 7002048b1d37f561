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
    /// Takes over what the server says of some functions. The town shows the buildings that need them. Those
    /// that open are told by the event "FUNCTION_OPEN_UPDATE".
    void updateFuncOpenList(const ProtoList<ProtoFunctionOpen>& list);

    bool checkFuncOpenById(std::int32_t id) const { return _funsOpenDic.contains(id); }

    /// Somebody else plays next.
    void clear() { _funsOpenDic.clear(); }

private:
    std::unordered_set<std::int32_t> _funsOpenDic;
};

}  // namespace client
