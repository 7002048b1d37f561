-- The buildings of the town. What a click does: clickType 1 opens the window `param`, 2 raises the event `param`.
-- One with openFunId appears when the player has reached that function; unOpenShow = 1 shows it from the start.
return {
    [1] = {
        name = "The Lantern Hall", sceneId = 10104, jid = "lantern_hall", scale = 1.2,
        showPos = {0, 0, 6}, dir = 180, unOpenShow = 1,
        canClick = 1, clickType = 2, param = "openHall", selectedSound = "door_oak",
        selectLookPos = {0, 2, 6}, selectOrthographic = 14,
    },
    [2] = {
        name = "Brock's Forge", sceneId = 10104, jid = "forge", scale = 1,
        showPos = {9, 0, -2}, dir = 250, unOpenShow = 1,
        canClick = 1, clickType = 1, param = "Lua_ForgeWindow", selectedSound = "anvil",
        selectLookPos = {9, 1, -2}, selectOrthographic = 10,
    },
    [3] = {
        name = "The Crooked Kettle", sceneId = 10104, jid = "inn", scale = 1,
        showPos = {-6, 0, 3}, dir = 120, unOpenShow = 1,
        canClick = 1, clickType = 1, param = "Lua_InnWindow", selectedSound = "door_oak",
        selectLookPos = {-6, 1, 3}, selectOrthographic = 10,
    },
    [4] = {
        name = "Night Market", sceneId = 10104, jid = "market", scale = 1,
        showPos = {-10, 0, -5}, dir = 60, openFunId = 101,
        canClick = 1, clickType = 1, param = "Lua_ShopWindow", selectedSound = "bell_small",
        selectLookPos = {-10, 1, -5}, selectOrthographic = 12,
    },
    [5] = {
        name = "Star Tower", sceneId = 10104, jid = "tower", scale = 1.5,
        showPos = {13, 0, 9}, dir = 200, openFunId = 102, unOpenShow = 2,
        canClick = 1, clickType = 1, param = "Lua_SummonWindow", selectedSound = "bell_small",
        selectLookPos = {13, 4, 9}, selectOrthographic = 16,
    },
    -- Only to look at.
    [6] = {name = "The Well", sceneId = 10104, jid = "well", scale = 1, showPos = {2, 0, -6}, unOpenShow = 1},
}
