-- Effects of fights: the file `path` in the folder `floder`. Times are frames, 30 in a second.
--   type       where it begins: 0 at the attacker, 2 at the target, 4 and 5 in the middle of the own and the other side
--   hang       1 and 2: it goes with the attacker
--   moveType   where it flies to: 1 the target, 2 back to the attacker; moveSpeed is in hundredths of a step a second
--   limit_num  so many are kept for the next time; -1 as many as there were
local function hit(path)
    return {floder = "effects/fight", path = path, type = 2, time = 20, limit_num = 6}
end
local function cast(path, time)
    return {floder = "effects/fight", path = path, type = 0, time = time, limit_num = 2}
end
local function flying(path)
    return {
        floder = "effects/fight", path = path, type = 0, time = 45, limit_num = 6,
        moveType = 1, moveSpeed = 1400, endOffsetUp = 1,
    }
end

return {
    hit_steel = hit "hit_steel",
    hit_fire = hit "hit_fire",
    hit_fire_great = hit "hit_fire_great",
    hit_ice = hit "hit_ice",
    hit_leaf = hit "hit_leaf",
    heal_glow = hit "heal_glow",
    shield_ring = hit "shield_ring",
    miss_puff = hit "miss_puff",
    ice_splinters = hit "ice_splinters",

    fly_arrow = flying "fly_arrow",
    fly_ember = flying "fly_ember",
    fly_ice = flying "fly_ice",

    cast_fire = cast("cast_fire", 30),
    song_of_home = cast("song_of_home", 60),
    every_lantern = cast("every_lantern", 120),
    long_winter = {floder = "effects/fight", path = "long_winter", type = 5, time = 70, limit_num = 1},
    lights_out = {floder = "effects/fight", path = "lights_out", type = 5, time = 80, limit_num = 1},
    -- One candle after the other, each turned a little further.
    ring_of_candles = {
        floder = "effects/fight", path = "candle", type = 2, time = 40, limit_num = 9,
        num = 3, delayTime = 2, effectIntervals = {4, 8}, range = 0,
        posOffset = {{0, 0, 0.8}, {0.7, 0, -0.4}, {-0.7, 0, -0.4}},
        rotOffset = {{0, 0, 0}, {0, 120, 0}, {0, 240, 0}},
    },

    -- The core plays these two where somebody vanishes and where he appears.
    shunyitexiao = cast("vanish", 20),
    shunyitexiao_hit = cast("appear", 20),
}
