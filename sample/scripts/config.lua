-- The tables of the game, and the functions with which the core reads them. Each takes a table's name and then the
-- path to a value: row, column, place in a list from 1 on, and so on inwards.
--
-- A new table is a file in tables/ and its name here. Columns that a row doesn't have are 0 or empty.

local tables = {}
for _, name in ipairs {
    "act_1001", "fashion", "item", "structure_upgrade", "tb_animation", "tb_animation_set", "tb_animation_ui",
    "tb_bodily", "tb_buff", "tb_effect", "tb_fight_const", "tb_global_const", "tb_hero", "tb_hero_clothes", "tb_item",
    "tb_monster", "tb_music", "tb_playerHanger", "tb_scene", "tb_scene_effect", "tb_settings_const", "tb_skill",
    "tb_structure", "tb_uiroom",
} do
    tables[name] = require("tables." .. name)
end

--- Returns nil when there is no such value. The core passes some ids as 64-bit numbers or as texts, which have to find
--- rows with plain numbers, too.
local function find(name, ...)
    local value = tables[name]
    for i = 1, select("#", ...) do
        if type(value) ~= "table" then return nil end
        local key = select(i, ...)
        local entry = value[key]
        if entry == nil and type(key) ~= "number" then entry = value[tonumber(tostring(key))] end
        value = entry
    end
    return value
end

function getConfigInLuaInt(...)
    return find(...) or 0
end

--- Returns a list as one text, with commas between its elements.
function getConfigInLua(...)
    local value = find(...) or ""
    return type(value) == "table" and table.concat(value, ",") or value
end

--- Returns nil for what is no list. The core then throws an error that names the table, row and column.
function getConfigInLuaLen(...)
    local list = find(...) or {}
    return type(list) == "table" and #list or nil
end

function getConfigInLuaContain(...)
    return find(...) ~= nil
end

function getConfigLength(name)
    local count = 0
    for _ in pairs(tables[name] or {}) do count = count + 1 end
    return count
end
