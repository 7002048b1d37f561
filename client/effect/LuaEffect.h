#pragma once

#include "client/effect/BaseEffect.h"
#include "engine/script/Reference.h"

namespace client {

/// An effect that a Lua table places and moves. The table has the functions setEid(eid), setAvatar(object),
/// initEffectPos(owner, target, pos, rot, scale) and onEnterFrame(), which are called in this order. If the
/// effect's model can't be loaded, setAvatar() and initEffectPos() aren't called.
class LuaEffect final : public BaseEffect {
public:
    using BaseEffect::BaseEffect;

    void setLuaTable(const engine::script::Table& table);
    void onEnterFrame(float deltaTime) override;
    void disposeObject() override;

private:
    void initEffectPos(const Thing& self, const Thing& targetPlayer, const SharedVecData& pos,
                       const SharedVecData& rot, const SharedVecData& scale) override;

    engine::script::Table luaTable;
    engine::script::Function enterFun;
};

}  // namespace client
