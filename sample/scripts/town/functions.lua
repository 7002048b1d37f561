-- Features of the game that the player can unlock, like the market. "openFunId" in tb_structure is the
-- feature to which a building belongs. A real game server decides which features are unlocked. The one that
-- `./run` starts doesn't: it sends back what this script has sent.

local messages = require "messages"

local functions = {classname = "Functions", market = 101, stars = 102, reached = {}}

--- Called when the server has sent the unlocked features. `opened` has those that were locked before.
function functions.onChange(opened) end

local function sendStates(list)
    ProtolBuffer.msgid = 10112001
    ProtolBuffer.data = pb.encode("protocol.Proto50112001", {function_open = list})
    LuaUtil.sendSocket(1)
end

function functions.open(id) sendStates {{function_id = id, function_flag = 1}} end

--- Called when the player enters the game, also after a lost connection. Unlocks the market, and locks the
--- star tower unless the player has unlocked it already.
function functions:onEnter()
    sendStates {
        {function_id = self.market, function_flag = 1},
        {function_id = self.stars, function_flag = self.reached[self.stars] and 1 or 0}
    }
end
function functions.clear() functions.reached = {} end

function functions:onReply(packet)
    local opened = {}
    for _, state in ipairs(messages.decode(packet.id, packet.data).function_open) do
        local isOpen = state.function_flag == 1
        if isOpen and not self.reached[state.function_id] then opened[state.function_id] = true end
        self.reached[state.function_id] = isOpen
    end
    self.onChange(opened)
end

function functions.start()
    LuaUtil.addLuaMsg(80101001, functions, functions.onEnter, false)
    LuaUtil.addLuaMsg(50112001, functions, functions.onReply, false)
end

return functions
