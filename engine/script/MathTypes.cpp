#include "engine/script/Internal.h"
#include "engine/script/Reference.h"

namespace engine::script::detail {
namespace {

// In Lua, vectors, colours, rectangles and rotations are plain tables. Scripts make them and calculate with
// them without calling C++ functions.
constexpr char mathTypesScript[] = R"lua(
local metatables = ...

-- Defines a type: a global function that makes its values, and a metatable with operators for each field.
local function defineType(name, fields, default)
    local metatable = {}
    metatables[name] = metatable

    local parameters, initialisers, left, sum, difference, scaled, product, negative, equal, text =
        {}, {}, {}, {}, {}, {}, {}, {}, {}, {}
    for i, field in ipairs(fields) do
        parameters[i] = field
        initialisers[i] = field .. " = " .. field .. " or " .. default
        sum[i] = ("%s = a.%s + b.%s"):format(field, field, field)
        difference[i] = ("%s = a.%s - b.%s"):format(field, field, field)
        scaled[i] = ("%s = a.%s * b"):format(field, field)
        product[i] = ("%s = a.%s * b.%s"):format(field, field, field)
        negative[i] = ("%s = -a.%s"):format(field, field)
        equal[i] = ("a.%s == b.%s"):format(field, field)
        text[i] = "a." .. field
    end
    local source = ([[
        local metatable, setmetatable, type = ...
        return function(PARAMETERS) return setmetatable({INITIALISERS}, metatable) end,
            function(a, b) return setmetatable({SUM}, metatable) end,
            function(a, b) return setmetatable({DIFFERENCE}, metatable) end,
            function(a, b)
                if type(a) == "number" then a, b = b, a end
                if type(b) == "number" then return setmetatable({SCALED}, metatable) end
                return setmetatable({PRODUCT}, metatable)
            end,
            function(a) return setmetatable({NEGATIVE}, metatable) end,
            function(a, b) return EQUAL end,
            function(a) return "(" .. TEXT .. ")" end
    ]]):gsub("%u%u+", {
        PARAMETERS = table.concat(parameters, ", "),
        INITIALISERS = table.concat(initialisers, ", "),
        SUM = table.concat(sum, ", "),
        DIFFERENCE = table.concat(difference, ", "),
        SCALED = table.concat(scaled, ", "),
        PRODUCT = table.concat(product, ", "),
        NEGATIVE = table.concat(negative, ", "),
        EQUAL = table.concat(equal, " and "),
        TEXT = table.concat(text, ' .. ", " .. '),
    })
    local constructor
    constructor, metatable.__add, metatable.__sub, metatable.__mul, metatable.__unm, metatable.__eq,
        metatable.__tostring = assert(loadstring(source, "=" .. name))(metatable, setmetatable, type)
    _G[name] = constructor
    return metatable, constructor
end

defineType("Vector2", {"x", "y"}, "0")
local _, makeVector3 = defineType("Vector3", {"x", "y", "z"}, "0")
defineType("Vector4", {"x", "y", "z", "w"}, "0")
defineType("Colour", {"r", "g", "b", "a"}, "1")
defineType("Rect", {"x", "y", "width", "height"}, "0")

-- a * b is the rotation b followed by the rotation a. If b is a vector, the result is the rotated vector.
local rotationMetatable = defineType("Rotation", {"x", "y", "z", "w"}, "0")
function rotationMetatable.__mul(a, b)
    local length = math.sqrt(a.x * a.x + a.y * a.y + a.z * a.z + a.w * a.w)
    local x, y, z, w = 0, 0, 0, 1
    if length > 0 then x, y, z, w = a.x / length, a.y / length, a.z / length, a.w / length end
    if b.w then
        return setmetatable({
            x = w * b.x + x * b.w + y * b.z - z * b.y,
            y = w * b.y + y * b.w + z * b.x - x * b.z,
            z = w * b.z + z * b.w + x * b.y - y * b.x,
            w = w * b.w - x * b.x - y * b.y - z * b.z}, rotationMetatable)
    end
    local cx, cy, cz = 2 * (y * b.z - z * b.y), 2 * (z * b.x - x * b.z), 2 * (x * b.y - y * b.x)
    return makeVector3(b.x + w * cx + y * cz - z * cy, b.y + w * cy + z * cx - x * cz, b.z + w * cz + x * cy - y * cx)
end
rotationMetatable.__add, rotationMetatable.__sub, rotationMetatable.__unm = nil, nil, nil
function Rotation(x, y, z, w)
    return setmetatable({x = x or 0, y = y or 0, z = z or 0, w = w or (x and 0 or 1)}, rotationMetatable)
end

local boundsMetatable = {}
metatables.Bounds = boundsMetatable
function boundsMetatable.__eq(a, b) return a.center == b.center and a.size == b.size end
function Bounds(center, size)
    return setmetatable({center = center or makeVector3(), size = size or makeVector3()}, boundsMetatable)
end
)lua";

}  // namespace

void registerMathTypes(lua_State* L) {
    lua_newtable(L);
    lua_pushvalue(L, -1);
    lua_rawseti(L, LUA_REGISTRYINDEX, mathMetatablesKey);
    if (luaL_loadbuffer(L, mathTypesScript, sizeof(mathTypesScript) - 1, "=vectors") != 0)
        throw ScriptError(lua_tostring(L, -1));
    lua_insert(L, -2);
    call(L, 1, 0);
}

}  // namespace engine::script::detail
