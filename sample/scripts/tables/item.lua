-- The items that players carry.
--   type    1: to use, 2: to forge with, 3: to wear
--   color   how rare the item is: 1 common, 2 fine, 3 rare, 4 very rare
-- When an item lies on the ground, it looks like a box, unless drop_file and drop_model name a model.
return {
    [30001] = {name = "炉边面包", type = 1, color = 1},
    [30002] = {name = "灯油", type = 1, color = 1, drop_file = "drop_flask", drop_model = "drop_flask"},
    [30003] = {name = "半首歌谱", type = 1, color = 2},
    [30101] = {name = "铁锭", type = 2, color = 1},
    [30102] = {name = "巨魔铜", type = 2, color = 2},
    [30103] = {name = "星辰碎片", type = 2, color = 4, drop_effect = "star_glow"},
    [30201] = {
        name = "守夜人提灯", type = 3, color = 3, modelFile = "watch_lantern", model = "watch_lantern",
        -- Each of these lists has one entry for each bone to which the lantern is attached.
        boneNameNormal = {"belt"}, normalPos = {{0.2, 0, 0.1}}, normalRot = {{0, 0, 0}}, normalSca = {{0.8, 0.8, 0.8}},
        boneNameFight = {"hand_l"}, fightPos = {{0, -0.2, 0}}, fightRot = {{0, 90, 0}}, fightSca = {{1, 1, 1}},
    },
}
