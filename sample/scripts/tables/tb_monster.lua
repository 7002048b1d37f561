-- Monsters, and townspeople who aren't heroes. The models lie in "/model/monster/", or in the folder
-- model_folder. skills are rows of tb_skill. nameHight is the height of the name above the feet, in metres, if `scale`
-- is 1.
return {
    [2001] = {
        name = "苔藓小鬼", default_model = "moss_imp", model_prefab = "moss_imp",
        scale = 0.7, nameHight = 1.65, career = 1, skills = {200101},
    },
    [2002] = {
        name = "沼泽犬", default_model = "bog_hound", model_prefab = "bog_hound",
        scale = 1, nameHight = 1.45, spd = 1.2, career = 1, skills = {200201},
    },
    [2003] = {
        name = "沼泽鬼火", default_model = "marsh_wisp", model_prefab = "marsh_wisp",
        scale = 0.8, nameHight = 1.6, career = 3, skills = {200301},
    },
    [2004] = {
        name = "铃蛾", default_model = "bell_moth", model_prefab = "bell_moth",
        scale = 0.9, nameHight = 1.9, career = 4, skills = {200401},
    },
    [2005] = {
        name = "桥头巨魔", default_model = "bridge_troll", model_prefab = "bridge_troll",
        scale = 1.5, nameHight = 1.85, spd = 0.8, career = 2, repelled = 1, skills = {200501},
    },
    [2006] = {
        name = "空心王", default_model = "hollow_king", model_prefab = "hollow_king",
        scale = 1.5, nameHight = 2.3, career = 3, boss = 1, repelled = 1, skills = {200601, 200602},
        show_flash = 1, flashColor = {240, 96, 60, 255}, flashWidth = 0.4,
    },
    [2101] = {
        name = "老马丁", model_folder = "npc", default_model = "lamplighter", model_prefab = "lamplighter",
        scale = 0.95, nameHight = 2.6,
    },
    [2102] = {
        name = "托宾", model_folder = "hero", default_model = "tobin", model_prefab = "tobin",
        scale = 0.95, nameHight = 2.1,
    },
}
