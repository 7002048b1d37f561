-- The tables of the game, and the functions with which the core reads them. Each takes a table's name and then the
-- path to a cell: row, column, place in a list from 1 on.

local tables = {
    tb_global_const = require "tables.tb_global_const",
}

--- Nil when there is no such cell. The core's 64-bit ids find the rows of plain numbers.
local function cell(name, ...)
    local value = tables[name]
    for i = 1, select("#", ...) do
        if type(value) ~= "table" then return nil end
        local key = select(i, ...)
        value = value[type(key) == "userdata" and tonumber(tostring(key)) or key]
    end
    return value
end

function getConfigInLuaInt(...)
    return cell(...) or 0
end

function getConfigInLua(...)
    return cell(...) or ""
end

function getConfigInLuaLen(...)
    return #(cell(...) or {})
end

function getConfigInLuaContain(...)
    return cell(...) ~= nil
end

function getConfigLength(name)
    local count = 0
    for _ in pairs(tables[name] or {}) do count = count + 1 end
    return count
end
