-- Converts the messages of the game servers to Lua tables and back. Their schema is made from
-- client/proto/catalogue, so all messages are known.

assert(pb.load(require "protocol"))
pb.option "int64_as_string" -- Lua numbers would lose the last digits of ids; the C++ code accepts texts, too

local messages = {}

function messages.decode(number, body)
    return pb.decode("protocol.Proto" .. number, body)
end

function messages.send(number, fields)
    local typeName = "protocol.Proto" .. number
    local body = pb.encode(typeName, fields)
    for name in pairs(fields) do  -- pb.encode() ignores unknown fields without an error
        if not pb.field(typeName, name) then error(number .. " has no field '" .. name .. "'", 2) end
    end
    ProtolBuffer.msgid, ProtolBuffer.data = number, body
    LuaUtil.sendSocket(1)
end

return messages
