-- Single values of fights.
return {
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
