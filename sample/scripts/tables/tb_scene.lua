-- The scenes of the game. Their files lie in "/maps/<resRoot>/": src_name is the bundle, and `scene` is the
-- scene's name in it. defaultLookPos is the point at which the camera looks. It is in centimetres, like the
-- limits within which the player can drag the camera. orthographicSize is the camera's field of view in degrees.
return {
    -- The town on its hill, one hour after sunset.
    [10104] = {
        name = "Emberhill", scene = "town", resRoot = "town", src_name = "town",
        music = "town_evening",
        structureIds = {1, 2, 3, 4, 5, 6},
        sceneEffectIds = {1, 2, 3},
        defaultLookPos = {100, 600, 0}, default_pan_angle = 180, default_tilt_angle = 10, default_distance = 34,
        orthographicSize = 40,
        canDrag = 1, dragSectionH = {-350, 500}, dragSectionV = {-300, 300},
        enviroment_color = {125, 100, 140},
        post_volume = 1, volume_profile = "/maps/town/town_profile",
        support_skybox = 1, shadow_distance = 60, shadow_cascades = 2,
    },
    -- The main hall, where the heroes meet. Its rooms are in tb_uiroom.
    [10108] = {
        name = "The Lantern Hall", scene = "hall", resRoot = "hall", src_name = "hall",
        music = "hall_harp",
        isFightScene = 2,  -- 2: the sunlight is switched off in the rooms
        sceneEffectIds = {4},
        defaultLookPos = {0, 125, 60}, default_pan_angle = 192, default_tilt_angle = 7, default_distance = 6.2,
        orthographicSize = 40,
        enviroment_color = {160, 125, 130},
        post_volume = 1, volume_profile = "/maps/hall/hall_profile",
        support_skybox = 1, shadow_distance = 15, high_quality_shadow_enable = 1,
    },
    -- The old arena beyond the last hill, where most fights begin.
    [10201] = {
        name = "The Old Arena", scene = "arena", resRoot = "arena", src_name = "arena",
        music = "fight_drums", level = {1, 20},
        isFightScene = 1, fight_pos_center = {0, 0, 0},
        sceneEffectIds = {5},
        defaultLookPos = {0, 180, 0}, default_pan_angle = 180, default_tilt_angle = 13, default_distance = 13,
        orthographicSize = 40,
        enviroment_color = {140, 145, 185},
        post_volume = 1, volume_profile = "/maps/arena/arena_profile",
        support_skybox = 1, shadow_distance = 30, shadow_cascades = 2,
    },
}
