-- The models of the heroes in their clothes. They lie in "/model/hero/". lihui_model is the model that the
-- game's windows show.
return {
    -- Alma, the mage: tall, with a lantern on her staff.
    [100101] = {
        name = "阿尔玛", hero_icon = "hero_alma", scale = 1,
        default_model = "alma", model_prefab = "alma", lihui_model = "alma", lihui_model_prefab = "alma",
        mainui_model_rotY = 195,
    },
    -- Brock, the smith: broad, in a leather apron.
    [100201] = {
        name = "布洛克", hero_icon = "hero_brock", scale = 1.1,
        default_model = "brock", model_prefab = "brock", lihui_model = "brock", lihui_model_prefab = "brock",
    },
    -- Fennel, the thief: small and quick, with the tail of a fox.
    [100301] = {
        name = "小茴", hero_icon = "hero_fennel", scale = 0.85,
        default_model = "fennel", model_prefab = "fennel", lihui_model = "fennel", lihui_model_prefab = "fennel",
    },
    -- Ysolde, the mage of the winter, in a white cape.
    [100401] = {
        name = "伊索尔德", hero_icon = "hero_ysolde", scale = 1,
        default_model = "ysolde", model_prefab = "ysolde", lihui_model = "ysolde", lihui_model_prefab = "ysolde",
    },
    -- Tobin, the singer, with a long scarf and a harp.
    [100501] = {
        name = "托宾", hero_icon = "hero_tobin", scale = 0.95,
        default_model = "tobin", model_prefab = "tobin", lihui_model = "tobin", lihui_model_prefab = "tobin",
    },
    -- Wren, the archer, with a long feather on her hat.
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
    -- The character with which developers walk through a scene. `call run LuaUtil.testWalk(0)` in a recording
    -- starts this walk, see scripts/console.lua.
    [1025] = {
        name = "阿尔玛", scale = 1,
        default_model = "alma", model_prefab = "alma", lihui_model = "alma", lihui_model_prefab = "alma",
    },
}
