-- Effects of fights: the file `path` in the folder `floder`. Times are frames, 30 in a second; lengths are hundredths of
-- a step.
--   type       where it begins: 0 at the attacker, 2 at the target, 4 and 5 in the middle of the own and the other side
--   hang       1 and 2: it goes with the attacker
--   moveType   where it flies to: 1 the target, 2 back to the attacker; moveSpeed is in a second
--   fly_holdtime  how long it waits first
--   limit_num  no more than so many at any time; -1 sets no limit
-- Six may be hit three times before the first one is over.
local function hit(path, time)
    return {floder = "effects/fight", path = path, type = 2, time = time or 22, limit_num = 18}
end
local function cast(path, time)
    return {floder = "effects/fight", path = path, type = 0, time = time, limit_num = 2}
end
-- From the hand to the breast.
local function flying(path)
    return {
        floder = "effects/fight", path = path, type = 0, time = 1, limit_num = 6,
        fly_holdtime = {9}, moveType = 1, moveSpeed = 1400, posOffset = {{60, 95, 0}}, endOffsetUp = 90,
    }
end
-- All over the other side.
local function storm(path, time)
    return {floder = "effects/fight", path = path, type = 5, time = time, limit_num = 1}
end

return {
    hit_steel = hit "hit_steel",
    hit_fire = hit "hit_fire",
    hit_fire_great = hit("hit_fire_great", 40),
    hit_ice = hit "hit_ice",
    hit_leaf = hit "hit_leaf",
    heal_glow = hit("heal_glow", 40),
    shield_ring = hit("shield_ring", 39),
    guard_ring = cast("shield_ring", 40),  -- around somebody who steps in for another one
    miss_puff = hit "miss_puff",
    ice_splinters = hit "ice_splinters",
    burning_ground = hit("burning_ground", 78),

    fly_arrow = flying "fly_arrow",
    fly_ember = flying "fly_ember",
    fly_ice = flying "fly_ice",

    cast_fire = cast("cast_fire", 30),
    song_of_home = cast("song_of_home", 66),
    every_lantern = cast("every_lantern", 120),
    long_winter = storm("long_winter", 70),
    lights_out = storm("lights_out", 80),
    -- One candle after the other, round the target.
    ring_of_candles = {
        floder = "effects/fight", path = "candle", type = 2, time = 40, limit_num = 9,
        num = 3, delayTime = 2, effectIntervals = {4, 8}, range = 0,
        posOffset = {{0, 0, 90}, {78, 0, -45}, {-78, 0, -45}},
    },

    -- The core plays these two where somebody vanishes and where he appears.
    shunyitexiao = cast("vanish", 20),
    shunyitexiao_hit = cast("appear", 20),
}
