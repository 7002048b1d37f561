-- Test effects for the page "Actors" of the gallery: one for each position that an effect of a fight can
-- have, one that flies, and three candles that appear one after the other. The log shows when each is loaded.

local effectRows = require "tables.tb_effect"

local effects = {}

-- These rows are added to the table "tb_effect".
local testEffects = {
    at_attacker = {path = "cast_fire", type = 0},
    at_target = {path = "hit_steel", type = 2},
    between = {path = "appear", type = 3},
    own_side = {path = "heal_glow", type = 4},
    other_side = {path = "ice_splinters", type = 5},
    row_of_target = {path = "candle", type = 7},
    on_his_place = {path = "shield_ring", type = 0, hang = 2},
    on_his_head = {path = "halo", type = 0, hang = 1, hangPath = "hips/chest/head"},
}
for id, row in pairs(testEffects) do
    row.floder, row.time, row.limit_num = "effects/fight", 40, 2
    effectRows[id] = row
end
local effectIds = {
    "at_attacker", "at_target", "between", "own_side", "other_side", "row_of_target", "on_his_place", "on_his_head",
    "fly_ember", "ring_of_candles",
}

-- The type of each hit, a FIGHTPLAY_HURTTYPE of FightConst, and its damage or healing.
local testHurts = {{0, 62}, {0, 48}, {1, 130}, {3, 75}, {0, 55}, {6, 41}, {1, 144}, {3, 90}}

local function callLater(seconds, callback)
    Tween.number(0, 1, seconds, function() end).onEnd = callback
end

local function hurt(target, hurtType, damage)
    local hurtVo = FightHurtVo()
    hurtVo.Target, hurtVo.Type, hurtVo.HurtValue, hurtVo.HPChange = target.data.roleId, hurtType, damage, damage
    target:fightUpdate(hurtVo)
end

--- Loads all effects in advance, so that they appear without delay in the pictures of sample/gallerytour.txt.
function effects.load()
    for _, id in ipairs(effectIds) do
        PreLoadManager.getInstance():preLoadEffect(("/%s/%s"):format(effectRows[id].floder, effectRows[id].path))
    end
end

function effects.play(attacker, target)
    local clock = engine.Clock.getInstance()
    local startTime = clock.realTime
    local function logAppearance(effectId)
        print(("effects: %.2f s  %s"):format(clock.realTime - startTime, effectId))
    end
    for _, id in ipairs(effectIds) do
        -- The three numbers before the target are a position for effects whose row doesn't define where they begin.
        EffectManager.getInstance():playActionEffect(attacker, id, 0, 0, 0, target, 0, nil,
                                                     function() logAppearance(id) end)
    end
    for i, testHurt in ipairs(testHurts) do
        callLater(0.3 + i * 0.08, function()
            if target.data then hurt(target, testHurt[1], testHurt[2]) end
        end)
    end
end

return effects
