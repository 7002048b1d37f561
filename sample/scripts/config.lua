-- The game's tables, and the functions with which the C++ code reads them. Each function takes the name of a
-- table and the path to a value: the row, the column and perhaps an index in a list, from 1 on.
--
-- To add a table, put a file into the folder "tables" and its name into the list below. If a row doesn't have
-- a column, its value there is 0 or the empty text.

local tables = {}
for _, name in ipairs {
    "act_1001", "fashion", "item", "structure_upgrade", "tb_animation", "tb_animation_set", "tb_animation_ui",
    "tb_bodily", "tb_buff", "tb_effect", "tb_fight_const", "tb_global_const", "tb_hero", "tb_hero_clothes", "tb_item",
    "tb_monster", "tb_music", "tb_playerHanger", "tb_scene", "tb_scene_effect", "tb_settings_const", "tb_skill",
    "tb_structure", "tb_uiroom",
} do
    tables[name] = require("tables." .. name)
end

--- Returns nil if there is no such value. The C++ code passes some ids as 64-bit integers or as texts. They
--- must also find rows whose ids are plain Lua numbers.
local function findValue(tableName, ...)
    local value = tables[tableName]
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
    return findValue(...) or 0
end

--- Returns the value as a number or a text. A list becomes one text, with commas between its elements.
function getConfigInLua(...)
    local value = findValue(...) or ""
    return type(value) == "table" and table.concat(value, ",") or value
end

--- Returns nil if the value isn't a list. The C++ code then throws an error that names table, row and column.
function getConfigInLuaLen(...)
    local list = findValue(...) or {}
    return type(list) == "table" and #list or nil
end

function getConfigInLuaContain(...)
    return findValue(...) ~= nil
end

--- Returns the number of rows.
function getConfigLength(tableName)
    local rowCount = 0
    for _ in pairs(tables[tableName] or {}) do rowCount = rowCount + 1 end
    return rowCount
end
