-- What the player has reached in the game, like the market; tb_structure names it as openFunId. The game server decides
-- it, and the stand-in server agrees to everything.

local messages = require "messages"

local functions = {classname = "Functions", market = 101, stars = 102, reached = {}}

--- Called whenever something has changed; `opened` has the functions that were closed before.
function functions.onChange(opened) end

local function tell(list)
    ProtolBuffer.msgid = 10112001
    ProtolBuffer.data = pb.encode("protocol.Proto50112001", {function_open = list})
    LuaUtil.sendSocket(1)
end

function functions.open(id) tell {{function_id = id, function_flag = 1}} end

--- At first the market is open, and the star tower is locked. Once open, the tower stays so after a lost connection.
function functions:onEnter()
    tell {
        {function_id = self.market, function_flag = 1},
        {function_id = self.stars, function_flag = self.reached[self.stars] and 1 or 0}
    }
end
function functions.clear() functions.reached = {} end

function functions:onReply(packet)
    local opened = {}
    for _, told in ipairs(messages.decode(packet.id, packet.data).function_open) do
        local isOpen = told.function_flag == 1
        if isOpen and not self.reached[told.function_id] then opened[told.function_id] = true end
        self.reached[told.function_id] = isOpen
    end
    self.onChange(opened)
end

function functions.start()
    LuaUtil.addLuaMsg(80101001, functions, functions.onEnter, false)
    LuaUtil.addLuaMsg(50112001, functions, functions.onReply, false)
end

return functions
