-- Features of the game that the player can unlock, like the market. Messages and tables call them functions:
-- "openFunId" in tb_structure is the feature to which a building belongs. A real game server decides which
-- features are unlocked. The one that `./run` starts doesn't: it sends back what this script has sent.

local messages = require "messages"

local features = {classname = "Functions", marketId = 101, starTowerId = 102, isUnlocked = {}}

--- Called when the server has sent which features are unlocked. `newlyUnlocked` has the ids of those that were
--- locked before. town/buildings.lua replaces this function.
function features.onChange(newlyUnlocked) end

local function sendStates(states)
    ProtolBuffer.msgid = 10112001
    ProtolBuffer.data = pb.encode("protocol.Proto50112001", {function_open = states})
    LuaUtil.sendSocket(1)
end

function features.unlock(id) sendStates {{function_id = id, function_flag = 1}} end

--- Called when the player enters the game, also after a lost connection. Unlocks the market, and locks the
--- star tower unless the player has unlocked it already.
function features:onEnterGame()
    sendStates {
        {function_id = self.marketId, function_flag = 1},
        {function_id = self.starTowerId, function_flag = self.isUnlocked[self.starTowerId] and 1 or 0}
    }
end
function features.clear() features.isUnlocked = {} end

function features:onStates(packet)
    local newlyUnlocked = {}
    for _, state in ipairs(messages.decode(packet.id, packet.data).function_open) do
        local isUnlocked = state.function_flag == 1
        if isUnlocked and not self.isUnlocked[state.function_id] then newlyUnlocked[state.function_id] = true end
        self.isUnlocked[state.function_id] = isUnlocked
    end
    self.onChange(newlyUnlocked)
end

function features.start()
    LuaUtil.addLuaMsg(80101001, features, features.onEnterGame, false)
    LuaUtil.addLuaMsg(50112001, features, features.onStates, false)
end

return features
