-- The skills of heroes and monsters. The first four digits of an id are the id of the hero or monster. Times
-- are in frames, 30 per second, except move_back_time, which is in milliseconds.
--
-- The attacker can play several actions. These columns have an entry for each of them:
--   actions       the number of the action: 2 attack, 3 skill, 7 second skill, 8 ultra skill
--   actTimePoint  when it begins
--   pos_type      where the attacker stands: 0 at his own position, 1 in the middle of the arena,
--                 2 or 3 in front of the target
--   sound         a row of tb_music
--
-- The first hit comes after first_hurt_time or, if the skill has a flying effect, when that reaches the
-- target. Then the next hits follow, after the times in multi_hurt_time. `count` is the number of targets.
-- skill_type is 1 for the normal attack, and 3 for skills that cost energy. Effects are rows of tb_effect.
--
--   skillPlayTime         the duration of the skill; with a flying effect, it begins when that reaches the target
--   finish_hold_time      how long the attacker then stays at the target; he walks back in move_back_time
--   hurt_diaup_step       the numbers of the hits that throw the targets into the air
--   show_hit_effect_step  the numbers of the hits with an effect; without this column, all hits have one
--   show_hurt_wait_time   for each hit, how long after its effect the target loses health
--   everyFlyEff           1: there is a flying effect for each target, and not only for the first
--   blood_full            1: the skill heals
--
-- Ultra skills have is_ultra = 1 and a stage of their own. ultra_anim_controller, a file in "/effects/ultracam/", moves
-- the camera until exit_ultracam_time. The targets appear at ultra_showunit_time, and the stage vanishes at
-- exit_ultraspace_time. originalEffect is an effect that begins together with the stage.
return {
    -- Skills of Alma, the mage.
    [100101] = {
        name = "火花", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {0}, sound = {"staff"},
        skillPlayTime = 30,
        flyEff = "fly_ember", hit_effect = {"hit_fire"},
    },
    [100102] = {
        name = "烛环", skill_type = 3, aoe = 1, count = 3,
        actions = {3}, actTimePoint = {0}, pos_type = {0}, sound = {"staff"},
        first_hurt_time = 20, multi_hurt_time = {8, 8}, skillPlayTime = 60,
        actEffect = {"cast_fire"}, targetEffect = {"burning_ground", "ring_of_candles"}, hit_effect = {"hit_fire"},
        shout_sound = "alma_shout", shout_sound_start_time = 5,
    },
    -- Alma's ultra skill: the stage goes dark, the camera flies around her, and she lights all lanterns at
    -- once. There is enough time between her hits, so that their numbers don't cover each other.
    [100103] = {
        name = "万灯齐明", skill_type = 3, aoe = 1, count = 6,
        is_ultra = 1, ultra_anim_controller = "ultra_alma", originalEffect = "every_lantern",
        ultra_showunit_time = 58, exit_ultracam_time = 126, exit_ultraspace_time = 126,
        actions = {8}, actTimePoint = {0}, pos_type = {1}, sound = {"great_bell"},
        first_hurt_time = 66, multi_hurt_time = {22, 22}, skillPlayTime = 132, finish_hold_time = 70,
        hurt_diaup_step = {3}, hit_effect = {"hit_fire", "hit_fire", "hit_fire_great"},
        -- Each shake of the camera has its first and last frame, how far the camera moves along x, y and z,
        -- and how many times it moves.
        cam_shakes = {{66, 78, 0.1, 0.1, 0, 10}, {110, 122, 0.3, 0.4, 0, 14}},
        shout_sound = "alma_shout",
    },

    -- Skills of Brock, the smith.
    [100201] = {
        name = "重锤", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {2}, sound = {"hammer"},
        first_hurt_time = 14, skillPlayTime = 34, move_back_time = 600,
        hit_effect = {"hit_steel"}, cam_shakes = {{14, 22, 0.05, 0.2, 0, 8}},
    },
    [100202] = {
        name = "铁砧之歌", skill_type = 3, aoe = 1, count = 2,
        actions = {3, 7}, actTimePoint = {0, 24}, pos_type = {2, 0}, sound = {"hammer", "great_bell"},
        first_hurt_time = 16, multi_hurt_time = {24}, skillPlayTime = 70, move_back_time = 800,
        hurt_diaup_step = {2}, show_hurt_wait_time = {0, 4}, hit_effect = {"hit_steel"},
        cam_shakes = {{40, 50, 0, 0.3, 0, 10}},
    },

    -- Brock uses this skill when he protects another fighter.
    [100203] = {
        name = "店门为盾", actions = {4}, actTimePoint = {0}, pos_type = {0}, sound = {"hammer"},
        targetEffect = {"guard_ring"},
    },

    -- Skills of Fennel, the thief.
    [100301] = {
        name = "双刃", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {2}, sound = {"knife"},
        first_hurt_time = 8, multi_hurt_time = {5}, skillPlayTime = 24, move_back_time = 300,
        hit_effect = {"hit_steel"},
    },
    [100302] = {
        name = "在你身后", skill_type = 3, count = 1,
        -- Fennel vanishes, and appears again 1.5 metres in front of the target.
        actions = {3}, actTimePoint = {0}, pos_type = {3}, distance_fromtarget = 1.5, sound = {"knife"},
        first_hurt_time = 10, skillPlayTime = 36, hit_effect = {"hit_steel"},
        cam_shakes = {{10, 15, 0.08, 0.04, 0, 6}},
    },

    -- Skills of Ysolde, the mage of the winter.
    [100401] = {
        name = "霜针", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {0}, sound = {"staff"},
        skillPlayTime = 30,
        flyEff = "fly_ice", flyEndEff = "ice_splinters", hit_effect = {"hit_ice"},
    },
    [100402] = {
        name = "长冬", skill_type = 3, aoe = 1, count = 6,
        actions = {3}, actTimePoint = {0}, pos_type = {1}, sound = {"staff"},
        first_hurt_time = 24, multi_hurt_time = {10, 10}, show_hit_effect_step = {1, 3}, skillPlayTime = 70,
        actEffect = {"long_winter"}, hit_effect = {"hit_ice"},
    },

    -- Skills of Tobin, the singer.
    [100501] = {
        name = "锐音", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {0}, sound = {"harp"},
        first_hurt_time = 10, skillPlayTime = 28, hit_effect = {"hit_leaf"},
    },
    [100502] = {
        name = "归乡曲", skill_type = 3, aoe = 1, count = 6, blood_full = 1,
        actions = {3}, actTimePoint = {0}, pos_type = {0}, sound = {"harp"},
        first_hurt_time = 20, skillPlayTime = 60,
        actEffect = {"song_of_home"}, heal_effect = {"heal_glow"},
    },

    -- Skills of Wren, the archer.
    [100601] = {
        name = "一箭", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {0}, sound = {"bow"},
        skillPlayTime = 28, flyEff = "fly_arrow", hit_effect = {"hit_steel"},
    },
    [100602] = {
        name = "箭雨", skill_type = 3, aoe = 1, count = 4, everyFlyEff = 1,
        actions = {3}, actTimePoint = {0}, pos_type = {0}, sound = {"bow"},
        skillPlayTime = 45, flyEff = "fly_arrow", hit_effect = {"hit_steel"},
    },

    -- Skills of monsters.
    [200101] = {
        name = "掐", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {2}, sound = {"squeak"},
        first_hurt_time = 8, skillPlayTime = 24, hit_effect = {"hit_leaf"},
    },
    [200201] = {
        name = "撕咬", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {2}, sound = {"growl"},
        first_hurt_time = 9, skillPlayTime = 26, hit_effect = {"hit_steel"}, miss_effect = {"miss_puff"},
    },
    [200301] = {
        name = "冷光", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {0}, sound = {"whisper"},
        skillPlayTime = 30, flyEff = "fly_ice", hit_effect = {"hit_ice"},
    },
    [200401] = {
        name = "银尘", skill_type = 1, count = 1, blood_full = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {0}, sound = {"bell_small"},
        first_hurt_time = 12, skillPlayTime = 30, heal_effect = {"heal_glow"},
    },
    [200501] = {
        name = "过桥费", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {2}, sound = {"hammer"},
        -- The troll stays at the target for a moment, and so does a fighter who protects the target.
        -- Otherwise the player couldn't see who was hit.
        first_hurt_time = 18, skillPlayTime = 44, finish_hold_time = 22, move_back_time = 900,
        hit_effect = {"hit_steel"},
        cam_shakes = {{18, 26, 0, 0.2, 0, 8}},
    },
    [200601] = {
        name = "空手", skill_type = 1, count = 1,
        actions = {2}, actTimePoint = {0}, pos_type = {0}, sound = {"whisper"},
        skillPlayTime = 36, flyEff = "fly_ember", hit_effect = {"hit_fire"},
    },
    [200602] = {
        name = "熄灯", skill_type = 3, aoe = 1, count = 6,
        actions = {3}, actTimePoint = {0}, pos_type = {1}, sound = {"great_bell"},
        first_hurt_time = 30, multi_hurt_time = {10}, skillPlayTime = 80,
        actEffect = {"lights_out"}, hit_effect = {"hit_fire"},
        cam_shakes = {{30, 45, 0.2, 0.2, 0, 12}},
    },
}
