#pragma once

namespace client {

/// The script functions through which the client's C++ code reads the tables. In tests, they read the global
/// `tables`, which the test fills, and count their calls in `asked`.
inline constexpr const char* tableReadingScript = R"(
    tables, asked = {}, 0
    local function find(name, ...)
        asked = asked + 1
        local value = tables[name]
        for _, key in ipairs {...} do
            if type(value) ~= "table" then return nil end
            value = value[type(key) == "userdata" and tonumber(tostring(key)) or key]
        end
        return value
    end
    function getConfigInLuaInt(...) return find(...) or 0 end
    function getConfigInLua(...) return find(...) end
    function getConfigInLuaLen(...) return #(find(...) or {}) end
    function getConfigInLuaContain(...) return find(...) ~= nil end
    function getConfigLength(name) return #tables[name] end
)";

}  // namespace client
