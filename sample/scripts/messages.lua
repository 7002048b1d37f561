-- The messages of the game servers, as tables. The schema comes out of the client's own catalogue and has them all.

assert(pb.load(require "protocol"))
pb.option "int64_as_string" -- an id keeps all its digits, and the core takes the text for a number

local messages = {}

--- The body of the message with this number.
function messages.decode(number, body)
    return pb.decode("protocol.Proto" .. number, body)
end

--- Sends one with these fields.
function messages.send(number, fields)
    local kind = "protocol.Proto" .. number
    local body = pb.encode(kind, fields)
    for name in pairs(fields) do  -- pb.encode() leaves out unknown fields silently
        if not pb.field(kind, name) then error(number .. " has no field '" .. name .. "'", 2) end
    end
    ProtolBuffer.msgid, ProtolBuffer.data = number, body
    LuaUtil.sendSocket(1)
end

return messages
