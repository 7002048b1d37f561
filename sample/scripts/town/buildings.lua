-- The buildings of the town that the player can enter. The sign above a closed building shows a lock.

local functions = require "town.functions"
local look = require "look"
local things = require "things"
local structures = require "tables.tb_structure"
local hall = require "hall"
local inn = require "town.inn"
local market = require "town.market"
local stars = require "town.stars"
require "town.forge"

--- The icons of the signs, and their heights above the ground in metres.
local signs = {
    lantern_hall = {icon = "hall", height = 4.6}, forge = {icon = "forge", height = 4.7}, inn = {icon = "inn", height = 4.7},
    market = {icon = "market", height = 3.2}, star_tower = {icon = "stars", height = 2.6}
}
local sizePerDistance = 0.056  -- gives all signs the same size on the screen, near or far
-- How many metres the sign is in front of the building's middle. If it were nearer, the roof would cover it.
local signDistance = 3

local buildings = {shown = {}}
local building = setmetatable({}, {__index = things.thing})
building.__index = building
things.kinds.ConstructionPlayer = building

function building:row() return structures[tonumber(tostring(self.player.data.objId))] end

function building:isOpen()
    local id = self:row().openFunId
    return not id or functions.reached[id] == true
end

function building:loadBodyComplete()
    local row = self:row()
    if row.canClick ~= 1 then return end  -- the building opens no window, so it needs no sign
    self.jid = row.jid
    buildings.shown[self.jid] = self
    things.thing.loadBodyComplete(self)
    self:refreshLock()
end

function building:buildHead()
    things.thing.buildHead(self)
    local position, camera =
        self.player.root.transform.position, ContainerUtil.getConainer "Main Camera".transform.position
    local distance = math.sqrt((position.x - camera.x) ^ 2 + (position.y - camera.y) ^ 2 + (position.z - camera.z) ^ 2)
    local size = (distance - signDistance) * sizePerDistance
    local metre = 1 / self.headRoot.transform.localScale.y  -- the length of a metre in the units of headRoot
    self.headContainer.transform.localPosition = Vector3(0, signs[self:row().jid].height * metre, -signDistance * metre)
    self.headContainer.transform.localScale = Vector3(size, size, size)
    self.sign = UICreate.createUIAtlasImage(self.headContainer, "town", "sign", 0, 10, 0, 0)
    self.sign:setDepth(2)
    self.icon = UICreate.createUIAtlasImage(self.headContainer, "town", "lock", 0, 10, 28, 28)
    self.icon:setDepth(4)
end

function building:keepSize() end

--- Makes the sign as wide as the building's name.
function building:showName()
    things.thing.showName(self)
    if not self.sign then return end
    local width = self.name.printedSize.x
    self.sign:SetDimensions(width + 64, 48)
    self.icon:setLocation(-width / 2 - 4, 10)
    self.name:setLocation(16, 10)
end

function building:refreshLock()
    local isOpen = self:isOpen()
    self.player:setIsLock(not isOpen)
    if not self.sign then return end
    self.icon:setAltas("town", isOpen and signs[self:row().jid].icon or "lock")
    self.name.colorStr = isOpen and look.letters or look.faint
end

function building:dropHead()
    things.thing.dropHead(self)
    self.sign, self.icon = nil, nil
end

function building:dispose()
    if self.jid then buildings.shown[self.jid] = nil end
    things.thing.dispose(self)
end

--- The C++ code calls this when the player has tapped on the building.
function building:showStructureClickInfo()
    local row = self:row()
    if not self:isOpen() then
        LuaUtil.playMusic "ui_error"
        return self:say "门锁着，\n去客栈问问"  -- a roof nearby would cover a longer text
    end
    LuaUtil.playMusic(row.selectedSound)
    if row.clickType == 2 then return MsgUtil.callFunc(row.param, self.player.data.roleId) end
    MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam(row.param, WinParam.ACTION_OPEN, nil))
end

--- Shows three fireworks above a building that has just been unlocked.
local celebrated
local function celebrate(house)
    celebrated = house
    house:doFirework()
    house:playFirework()
    Tween.number(0, 1, 11.5, function() end).onEnd = function()
        house:cancelFirework()
        house:addHangerEffect(1, "")  -- removes the last firework
        celebrated = nil
    end
end

function functions.onChange(opened)
    for _, house in pairs(buildings.shown) do
        house:refreshLock()
        local id = house:row().openFunId
        if opened[id] and id ~= functions.market then
            OperateAlert.show(house:row().name .. "的灯亮了")
            celebrate(house.player)
        end
    end
end

--- The C++ code calls this for each firework.
function playerFireworkUIEffect()
    if not celebrated then return end
    LuaUtil.playMusic "ui_reward"
    celebrated:addHangerEffect(1, "starlight")
end

function buildings.start()
    functions.start()
    hall.start()
end

--- Called when the player has logged out. Resets everything that he has reached in the town.
function buildings.clear()
    functions.clear()
    inn.startAnew()
    market.startAnew()
    stars.startAnew()
end

return buildings
