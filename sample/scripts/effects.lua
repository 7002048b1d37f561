-- Every way to place an effect of a fight, all at once, with one that flies, three that come one after the other, and a
-- burst of numbers. The page "Actors" of the gallery shows it, and the log tells when each of them is there.

local rows = require "tables.tb_effect"

local effects = {}

-- The columns are those of tb_effect.
local kinds = {
    at_attacker = {path = "cast_fire", type = 0},
    at_target = {path = "hit_steel", type = 2},
    between = {path = "appear", type = 3},
    own_side = {path = "heal_glow", type = 4},
    other_side = {path = "ice_splinters", type = 5},
    row_of_target = {path = "candle", type = 7},
    on_his_place = {path = "shield_ring", type = 0, hang = 2},
    on_his_head = {path = "halo", type = 0, hang = 1, hangPath = "hips/chest/head"},
}
for name, row in pairs(kinds) do
    row.floder, row.time, row.limit_num = "effects/fight", 40, 2
    rows[name] = row
end
local order = {
    "at_attacker", "at_target", "between", "own_side", "other_side", "row_of_target", "on_his_place", "on_his_head",
    "fly_ember", "ring_of_candles",
}

-- What kind of hurt it is, and how strong.
local numbers = {{0, 62}, {0, 48}, {1, 130}, {3, 75}, {0, 55}, {6, 41}, {1, 144}, {3, 90}}

local function later(seconds, act)
    Tween.number(0, 1, seconds, function() end).onEnd = act
end

local function hurt(target, kind, by)
    local hit = FightHurtVo()
    hit.Target, hit.Type, hit.HurtValue, hit.HPChange = target.data.roleId, kind, by, by
    target:fightUpdate(hit)
end

--- Loads all effects, so that they show at once in the pictures of sample/gallerytour.txt.
function effects.load()
    for _, name in ipairs(order) do
        PreLoadManager.getInstance():preLoadEffect(("/%s/%s"):format(rows[name].floder, rows[name].path))
    end
end

function effects.play(attacker, target)
    local clock = engine.Clock.getInstance()
    local begun = clock.realTime
    local function tell(what) print(("effects: %.2f s  %s"):format(clock.realTime - begun, what)) end
    for _, name in ipairs(order) do
        EffectManager.getInstance():playActionEffect(attacker, name, 0, 0, 0, target, 0, nil, function() tell(name) end)
    end
    for i, number in ipairs(numbers) do
        later(0.3 + i * 0.08, function()
            if target.data then hurt(target, number[1], number[2]) end
        end)
    end
end

return effects
