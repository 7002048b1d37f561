#pragma once

namespace client {

/// What the core asks the scripts for: here they answer from `tables`, which whoever runs this fills, and
/// count how often they are asked.
inline constexpr const char* tableScripts = R"(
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
