-- The buildings of the town. `jid` is the name of a building's model. The light on each building is computed from
-- scenes/town/town.txt, so its position and angle here must be the same as in that file: showPos is the position in
-- centimetres, and `dir` is 90 minus the angle.
--
-- When the player clicks on a building, clickType 1 opens the window `param`, and clickType 2 raises the
-- event `param`. A building with an openFunId is locked until the player has unlocked this feature of the
-- game, see town/functions.lua. With unOpenShow, the building is visible before that. selectLookPos is the
-- point at which the camera looks when the building is selected.
return {
    [1] = {
        name = "提灯厅", sceneId = 10104, jid = "lantern_hall", scale = 1,
        showPos = {550, 784, 1340}, dir = 90, unOpenShow = 1,
        canClick = 1, clickType = 2, param = "openHall", selectedSound = "door_oak",
        selectLookPos = {550, 1200, 1340}, selectOrthographic = 16,
    },
    [2] = {
        name = "布洛克铁匠铺", sceneId = 10104, jid = "forge", scale = 1,
        showPos = {1220, 0, -820}, dir = 78, unOpenShow = 1,
        canClick = 1, clickType = 1, param = "Lua_ForgeWindow", selectedSound = "anvil",
        selectLookPos = {1050, 200, -820}, selectOrthographic = 10,
    },
    [3] = {
        name = "歪壶客栈", sceneId = 10104, jid = "inn", scale = 1,
        showPos = {160, 244, -160}, dir = 84, unOpenShow = 1,
        canClick = 1, clickType = 1, param = "Lua_InnWindow", selectedSound = "door_oak",
        selectLookPos = {160, 450, -160}, selectOrthographic = 10,
    },
    [4] = {
        name = "夜市", sceneId = 10104, jid = "market", scale = 1,
        showPos = {460, 6, -880}, dir = 118, openFunId = 101, unOpenShow = 2,
        canClick = 1, clickType = 1, param = "Lua_ShopWindow", selectedSound = "bell_small",
        selectLookPos = {460, 150, -880}, selectOrthographic = 8,
    },
    [5] = {
        name = "观星塔", sceneId = 10104, jid = "star_tower", scale = 1,
        showPos = {1410, 244, 400}, dir = 70, openFunId = 102, unOpenShow = 2,
        canClick = 1, clickType = 1, param = "Lua_SummonWindow", selectedSound = "bell_small",
        selectLookPos = {1410, 700, 400}, selectOrthographic = 14,
    },
    -- The well can't be clicked.
    [6] = {name = "水井", sceneId = 10104, jid = "well", scale = 1, showPos = {170, 6, -950}, dir = 90, unOpenShow = 1},
}
