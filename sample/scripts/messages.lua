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
    ProtolBuffer.msgid, ProtolBuffer.data = number, pb.encode("protocol.Proto" .. number, fields)
    LuaUtil.sendSocket(1)
end

return messages
