-- Single values of fights.
return {
    -- Where the camera looks, in steps from the middle of the stage: usually, and when somebody wants it nearer.
    fight_normalcam_offset = {jsonvalue = {0, 1.3, 0}},
    fight_camscale_offset = {jsonvalue = {0, 1.3, 0}},
    -- The stage of the great skills: a file in "/effects/scsEffects/".
    aoyikongjian = {strvalue = "lantern_night"},
    -- A unit that is thrown up: how it rises and for how long, how it falls and for how long, and how high.
    diaup_params = {jsonvalue = {6, 0.2, 5, 0.25, 1.5}},
    -- Which column of tb_skill has the effect of a hit: 0 plain, 1 critical, 2 missed, 3 healed, 4 life stolen, 5 and 6
    -- on a shield.
    hurt_effect_type = {
        jsonvalue = {
            {type = "hit_effect", value = {0, 1, 6}},
            {type = "heal_effect", value = {3, 4}},
            {type = "miss_effect", value = {2}},
            {type = "shield_effect", value = {5}},
        },
    },
}
