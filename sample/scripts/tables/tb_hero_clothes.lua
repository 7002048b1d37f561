-- The models of the heroes in their clothes. The files default_model and lihui_model are in "/model/hero/", and
-- model_prefab and lihui_model_prefab name the objects in them. The game's windows show lihui_model, and the rest of
-- the game default_model. hero_icon is the sprite of the hero's portrait.
return {
    [100101] = {
        name = "阿尔玛", hero_icon = "hero_alma", scale = 1,
        default_model = "alma", model_prefab = "alma", lihui_model = "alma", lihui_model_prefab = "alma",
        mainui_model_rotY = 195,
    },
    [100201] = {
        name = "布洛克", hero_icon = "hero_brock", scale = 1.1,
        default_model = "brock", model_prefab = "brock", lihui_model = "brock", lihui_model_prefab = "brock",
    },
    [100301] = {
        name = "小茴", hero_icon = "hero_fennel", scale = 0.85,
        default_model = "fennel", model_prefab = "fennel", lihui_model = "fennel", lihui_model_prefab = "fennel",
    },
    [100401] = {
        name = "伊索尔德", hero_icon = "hero_ysolde", scale = 1,
        default_model = "ysolde", model_prefab = "ysolde", lihui_model = "ysolde", lihui_model_prefab = "ysolde",
    },
    [100501] = {
        name = "托宾", hero_icon = "hero_tobin", scale = 0.95,
        default_model = "tobin", model_prefab = "tobin", lihui_model = "tobin", lihui_model_prefab = "tobin",
    },
    [100601] = {
        name = "雷恩", hero_icon = "hero_wren", scale = 0.95,
        default_model = "wren", model_prefab = "wren", lihui_model = "wren", lihui_model_prefab = "wren",
    },
    -- The player's own role: a warrior or a mage.
    [100701] = {
        name = "战士", scale = 1,
        default_model = "zs", model_prefab = "zs", lihui_model = "zs", lihui_model_prefab = "zs",
    },
    [100801] = {
        name = "法师", scale = 1,
        default_model = "fs", model_prefab = "fs", lihui_model = "fs", lihui_model_prefab = "fs",
    },
    -- Developers walk through a scene with this character, by `call run LuaUtil.testWalk(0)` in a recording.
    [1025] = {
        name = "阿尔玛", scale = 1,
        default_model = "alma", model_prefab = "alma", lihui_model = "alma", lihui_model_prefab = "alma",
    },
}
