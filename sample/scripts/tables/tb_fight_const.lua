return {
    -- The point at which the camera looks, in metres from the middle of the arena. While CameraControl's
    -- fightingCamOffset is true, fight_camscale_offset is used instead of fight_normalcam_offset.
    fight_normalcam_offset = {jsonvalue = {0, 1.3, 0}},
    fight_camscale_offset = {jsonvalue = {0, 1.3, 0}},
    -- The stage on which ultra skills are shown: a file in "/effects/scsEffects/".
    aoyikongjian = {strvalue = "lantern_night"},
    -- How a hit throws a fighter into the air: easing and seconds up, easing and seconds down, and height.
    diaup_params = {jsonvalue = {6, 0.2, 5, 0.25, 1.5}},
    -- The column in which tb_skill has the effect of a hit. The numbers are types of hits: 0 normal, 1
    -- critical, 2 missed, 3 healing, 4 life stealing, 5 and 6 on a shield.
    hurt_effect_type = {
        jsonvalue = {
            {type = "hit_effect", value = {0, 1, 6}},
            {type = "heal_effect", value = {3, 4}},
            {type = "miss_effect", value = {2}},
            {type = "shield_effect", value = {5}},
        },
    },
}
