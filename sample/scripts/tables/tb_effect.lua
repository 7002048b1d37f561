-- Effects of fights. Each is the file `path` in the folder `floder`. Times are in frames, 30 per second;
-- lengths are in centimetres.
--   type          where the effect begins: 0 at the attacker, 2 at the target, 4 in the middle of the attacker's side,
--                 5 in the middle of the other side
--   hang          1 or 2: the effect moves with the attacker
--   moveType      where the effect flies: 1 to the target, 2 back to the attacker; moveSpeed is its speed per second
--   fly_holdtime  how long the effect waits before it flies
--   limit_num     how many copies there can be at the same time; -1 means no limit
--
-- A skill can hit six fighters three times before the first of these effects is over, so limit_num is 18.
local function hit(path, time)
    return {floder = "effects/fight", path = path, type = 2, time = time or 22, limit_num = 18}
end
local function cast(path, time)
    return {floder = "effects/fight", path = path, type = 0, time = time, limit_num = 2}
end
-- An effect that flies from the attacker's hand to the target's chest.
local function flying(path)
    return {
        floder = "effects/fight", path = path, type = 0, time = 1, limit_num = 6,
        fly_holdtime = {9}, moveType = 1, moveSpeed = 1400, posOffset = {{60, 95, 0}}, endOffsetUp = 90,
    }
end
-- An effect that covers the whole side of the enemies.
local function areaEffect(path, time)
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
    guard_ring = cast("shield_ring", 40),  -- around a fighter who protects another one
    miss_puff = hit "miss_puff",
    ice_splinters = hit "ice_splinters",
    burning_ground = hit("burning_ground", 78),

    fly_arrow = flying "fly_arrow",
    fly_ember = flying "fly_ember",
    fly_ice = flying "fly_ice",

    cast_fire = cast("cast_fire", 30),
    song_of_home = cast("song_of_home", 66),
    every_lantern = cast("every_lantern", 120),
    long_winter = areaEffect("long_winter", 70),
    lights_out = areaEffect("lights_out", 80),
    -- Three candles around the target, which appear one after the other.
    ring_of_candles = {
        floder = "effects/fight", path = "candle", type = 2, time = 40, limit_num = 9,
        num = 3, delayTime = 2, effectIntervals = {4, 8}, range = 0,
        posOffset = {{0, 0, 90}, {78, 0, -45}, {-78, 0, -45}},
    },

    -- The C++ code plays these two effects when a fighter vanishes and when he appears at another position.
    shunyitexiao = cast("vanish", 20),
    shunyitexiao_hit = cast("appear", 20),
}
