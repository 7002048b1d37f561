-- The buildings of the town that the player can enter. The sign above a closed building shows a lock.

local features = require "town.functions"
local look = require "look"
local things = require "things"
local structures = require "tables.tb_structure"
local hall = require "hall"
local inn = require "town.inn"
local market = require "town.market"
local starTower = require "town.stars"
require "town.forge"

--- The icons of the signs, and their heights above the ground in metres. The keys are the names of the
--- buildings' models, from the column "jid" of tb_structure.
local signs = {
    lantern_hall = {icon = "hall", height = 4.6}, forge = {icon = "forge", height = 4.7},
    inn = {icon = "inn", height = 4.7}, market = {icon = "market", height = 3.2},
    star_tower = {icon = "stars", height = 2.6}
}
local scalePerMetre = 0.056  -- gives all signs the same size on the screen, near or far
-- How many metres the sign is in front of the building's middle. If it were nearer, the roof would cover it.
local signDistance = 3

local buildings = {withSigns = {}}
--- The class for the Lua tables of buildings.
local building = setmetatable({}, {__index = things.baseClass})
building.__index = building
things.luaClasses.ConstructionPlayer = building

function building:row() return structures[tonumber(tostring(self.player.data.objId))] end

function building:isUnlocked()
    local featureId = self:row().openFunId
    return not featureId or features.isUnlocked[featureId] == true
end

function building:loadBodyComplete()
    local row = self:row()
    if row.canClick ~= 1 then return end  -- the building opens no window, so it needs no sign
    self.jid = row.jid
    buildings.withSigns[self.jid] = self
    things.baseClass.loadBodyComplete(self)
    self:refreshLock()
end

function building:buildHead()
    things.baseClass.buildHead(self)
    local position, camera =
        self.player.root.transform.position, ContainerUtil.getConainer "Main Camera".transform.position
    local distance = math.sqrt((position.x - camera.x) ^ 2 + (position.y - camera.y) ^ 2 + (position.z - camera.z) ^ 2)
    local scale = (distance - signDistance) * scalePerMetre
    local metre = 1 / self.headRoot.transform.localScale.y  -- the length of a metre in the units of headRoot
    self.headContainer.transform.localPosition = Vector3(0, signs[self:row().jid].height * metre, -signDistance * metre)
    self.headContainer.transform.localScale = Vector3(scale, scale, scale)
    self.sign = UICreate.createUIAtlasImage(self.headContainer, "town", "sign", 0, 10, 0, 0)
    self.sign:setDepth(2)
    self.signIcon = UICreate.createUIAtlasImage(self.headContainer, "town", "lock", 0, 10, 28, 28)
    self.signIcon:setDepth(4)
end

function building:scaleForDistance() end  -- buildHead() has already set the scale

--- Makes the sign as wide as the building's name.
function building:showName()
    things.baseClass.showName(self)
    if not self.sign then return end
    local nameWidth = self.nameLabel.printedSize.x
    self.sign:SetDimensions(nameWidth + 64, 48)
    self.signIcon:setLocation(-nameWidth / 2 - 4, 10)
    self.nameLabel:setLocation(16, 10)
end

function building:refreshLock()
    local isUnlocked = self:isUnlocked()
    self.player:setIsLock(not isUnlocked)
    if not self.sign then return end
    self.signIcon:setAltas("town", isUnlocked and signs[self:row().jid].icon or "lock")
    self.nameLabel.colorStr = isUnlocked and look.textColour or look.faintColour
end

function building:removeHead()
    things.baseClass.removeHead(self)
    self.sign, self.signIcon = nil, nil
end

function building:dispose()
    if self.jid then buildings.withSigns[self.jid] = nil end
    things.baseClass.dispose(self)
end

--- The C++ code calls this when the player has tapped on the building.
function building:showStructureClickInfo()
    local row = self:row()
    if not self:isUnlocked() then
        LuaUtil.playMusic "ui_error"
        return self:say "门锁着，\n去客栈问问"  -- a roof nearby would cover a longer text
    end
    LuaUtil.playMusic(row.selectedSound)
    if row.clickType == 2 then return MsgUtil.callFunc(row.param, self.player.data.roleId) end
    MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam(row.param, WinParam.ACTION_OPEN, nil))
end

--- Shows three fireworks above a building that has just been unlocked.
local celebratedActor
local function celebrate(actor)
    celebratedActor = actor
    actor:doFirework()
    actor:playFirework()
    Tween.number(0, 1, 11.5, function() end).onEnd = function()
        actor:cancelFirework()
        actor:addHangerEffect(1, "")  -- removes the last firework
        celebratedActor = nil
    end
end

function features.onChange(newlyUnlocked)
    for _, house in pairs(buildings.withSigns) do
        house:refreshLock()
        local featureId = house:row().openFunId
        if newlyUnlocked[featureId] and featureId ~= features.marketId then
            OperateAlert.show(house:row().name .. "的灯亮了")
            celebrate(house.player)
        end
    end
end

--- The C++ code calls this for each firework.
function playerFireworkUIEffect()
    if not celebratedActor then return end
    LuaUtil.playMusic "ui_reward"
    celebratedActor:addHangerEffect(1, "starlight")
end

function buildings.start()
    features.start()
    hall.start()
end

--- Called when the player has logged out. Resets everything that he has reached in the town.
function buildings.clear()
    features.clear()
    inn.reset()
    market.reset()
    starTower.reset()
end

return buildings
