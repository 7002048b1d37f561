-- Effects of fights. Each is the file `path` in the folder `floder`. Times are in frames, 30 per second;
-- lengths are in centimetres.
--   type          where the effect begins: 0 at the attacker, 2 at the target, 4 in the middle of the attacker's side,
--                 5 in the middle of the other side
--   hang          1 or 2: the effect moves with the attacker
--   moveType      where the effect flies: 1 to the target, 2 back to the attacker; moveSpeed is its speed per second
--   fly_holdtime  how long the effect waits before it flies
--   limit_num     how many copies there can be at the same time; -1 means no limit
--   posOffset     where each copy begins, relative to that place
--   endOffsetUp   how far above the target's feet the flight ends
--
-- A skill can hit six fighters three times before the first of these effects is over, so limit_num is 18.
local function hitEffect(path, frames)
    return {floder = "effects/fight", path = path, type = 2, time = frames or 22, limit_num = 18}
end
-- An effect at the attacker.
local function castEffect(path, frames)
    return {floder = "effects/fight", path = path, type = 0, time = frames, limit_num = 2}
end
-- An effect that flies from the attacker's hand to the target's chest.
local function flyingEffect(path)
    return {
        floder = "effects/fight", path = path, type = 0, time = 1, limit_num = 6,
        fly_holdtime = {9}, moveType = 1, moveSpeed = 1400, posOffset = {{60, 95, 0}}, endOffsetUp = 90,
    }
end
-- An effect that covers the whole side of the enemies.
local function areaEffect(path, frames)
    return {floder = "effects/fight", path = path, type = 5, time = frames, limit_num = 1}
end

return {
    hit_steel = hitEffect "hit_steel",
    hit_fire = hitEffect "hit_fire",
    hit_fire_great = hitEffect("hit_fire_great", 40),
    hit_ice = hitEffect "hit_ice",
    hit_leaf = hitEffect "hit_leaf",
    heal_glow = hitEffect("heal_glow", 40),
    shield_ring = hitEffect("shield_ring", 39),
    guard_ring = castEffect("shield_ring", 40),  -- around a fighter who protects another one
    miss_puff = hitEffect "miss_puff",
    ice_splinters = hitEffect "ice_splinters",
    burning_ground = hitEffect("burning_ground", 78),

    fly_arrow = flyingEffect "fly_arrow",
    fly_ember = flyingEffect "fly_ember",
    fly_ice = flyingEffect "fly_ice",

    cast_fire = castEffect("cast_fire", 30),
    song_of_home = castEffect("song_of_home", 66),
    every_lantern = castEffect("every_lantern", 120),
    long_winter = areaEffect("long_winter", 70),
    lights_out = areaEffect("lights_out", 80),
    -- Three candles around the target, which appear one after the other.
    ring_of_candles = {
        floder = "effects/fight", path = "candle", type = 2, time = 40, limit_num = 9,
        num = 3, delayTime = 2, effectIntervals = {4, 8}, range = 0,
        posOffset = {{0, 0, 90}, {78, 0, -45}, {-78, 0, -45}},
    },

    -- The C++ code plays these two effects when a fighter vanishes and when he appears at another position.
    shunyitexiao = castEffect("vanish", 20),
    shunyitexiao_hit = castEffect("appear", 20),
}
