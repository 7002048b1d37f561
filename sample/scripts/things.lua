-- Everything that stands in a scene, like actors and buildings, has a Lua table. The functions of this script
-- show a name, a health bar and buffs above the actor or building. The C++ code gets the table from
-- Lua_ThingTableGen.genPlayerTable() and calls its functions. It also places `headRoot` above the model and
-- turns it to the camera. In a fight, it shows `headContainer` only while something happens to the fighter.

local look = require "look"
local buffs = require "tables.tb_buff"

local atlas = "heads"
local barWidth, barHeight = 112, 14
local maxIcons = 5
local ownRole = 1  -- the kind of the player's own role, see client/data/AnKind.h

--- The C++ code's colours for the names of enemies, townspeople and others, and their replacements.
local colours = {["[FF0000]"] = "[F77F5E]", ["[FFFF00]"] = "[FFB547]", ["[FFFFFF]"] = "[E8EDF7]"}

local heads = {}  -- all tables that have a `headRoot`
local thing = {}
thing.__index = thing

local function toNumber(id) return tonumber(tostring(id)) end

function thing:setPlayer(player) self.player = player end

--- Creates the health bar and the name above an actor or a building.
function thing:buildHead()
    local record = self.player.data
    self.headRoot = UICreate.createHolon(self.player.root)
    self.headRoot.name = "head"
    self.headRoot.transform.localScale = Vector3(0.014, 0.014, 0.014)
    -- headRoot has a panel of its own, because a panel that turns with the camera doesn't rebuild its meshes.
    self.panel = self.headRoot:add "Panel"
    self.panel.queueMode = Panel.QueueMode.startAt  -- drawn after the scene, whatever windows are open
    self.panel.startingQueue = 3500
    heads[self] = true
    self.headContainer = UICreate.createHolon(self.headRoot)
    local parent = self.headContainer
    if record.isShowHpBar then
        local isFoe = record.nameColor == "[FF0000]"
        self.bar = UICreate.createProgressBar(parent, atlas, "bar_back", atlas, isFoe and "foe" or "friend", 0, 0,
                                              barWidth, barHeight)
        self.bar:setBarOffset(4, 4)
        self.bar:setProLightShow(false)
        self.bar:setDepth(2)
        self.shield = UICreate.createUIAtlasImage(parent, atlas, "shield", 0, 0, barWidth, 6)
        self.shield:setDepth(8)
    end
    if record.isShowName then
        self.name = look.title(parent, "", 0, self.bar and 26 or 10, look.letters)
        self.name.widget.hasMarks = false  -- otherwise players could use colours and links in their names
        self.name.fontStyle = engine.FontStyle.bold
        self.name.effectStyle = 3
        self.name.effectColorStr = look.colour "0E1424"
        self.name:setEffectDistance(2, 2)
        self.name:setDepth(6)
    end
    self.icons = {}
end

function thing:hideBubble() self.bubble.shown, self.bubbleSeconds = false, nil end

local maxBubbleWidth = 520
--- Shows a speech bubble for as long as it takes to read the text, and hides the bubbles of others nearby.
function thing:say(text)
    if not (self.name and self.headRoot.shown) then return end
    local here = self.player.currentPoint
    for other in pairs(heads) do
        local there = other.bubbleSeconds and other.player.currentPoint
        if there and (there.x - here.x) ^ 2 + (there.z - here.z) ^ 2 < 300 ^ 2 then other:hideBubble() end
    end
    if not self.bubble then
        self.bubble = UICreate.createHolon(self.headContainer)
        self.bubbleBack = look.sprite(self.bubble, "panel", 0, 0, 0, 0, 1)
        self.words = look.write(self.bubble, "", 0, 0, 26)
        self.words.pivot = Widget.Pivot.centre
        self.words.widget.hasMarks = false  -- otherwise players could use colours and links here
    end
    self.words.overflowMethod = Label.Overflow.resizeFreely
    self.words.text = text
    if self.words.width > maxBubbleWidth then
        self.words.overflowMethod = Label.Overflow.resizeHeight
        self.words:SetDimensions(maxBubbleWidth, 30)
    end
    local size = self.words.printedSize
    self.bubbleBack:SetDimensions(size.x + 32, size.y + 24)
    self.bubble.transform.localPosition = Vector3(0, (self.bar and 42 or 30) + size.y / 2 + 20, 0)
    self.bubble.shown = true
    self.bubbleSeconds = 2.5 + #text / 20
end

function thing:dropHead()
    if not self.headRoot then return end
    WindowMananger.returnToPool(self.headRoot.transform)
    self.headRoot:destroy()
    heads[self] = nil
    self.headRoot, self.headContainer, self.bar, self.shield, self.name = nil, nil, nil, nil, nil
    self.bubble, self.bubbleSeconds = nil, nil
end

--- The C++ code calls this when the model is loaded, and when hidden names are shown again.
function thing:loadBodyComplete()
    local record = self.player.data
    if not (record.isShowName or record.isShowHpBar) then return self:hideName() end
    if record.isShowName and not self.name or record.isShowHpBar and not self.bar then
        self:dropHead()
        self:buildHead()
    end
    self.headRoot.shown = true
    self:showName()
    self:refreshHpBar()
    self:refreshBuffIcon()
end

--- Gives names the same size on the screen at any distance. Health bars become smaller with the distance.
local sizePerDistance = 0.05
function thing:keepSize(distance)
    if not self.name or self.bar then return end
    local size = distance * sizePerDistance
    self.headContainer.transform.localScale = Vector3(size, size, size)
end

function thing:hideName()
    if self.headRoot then self.headRoot.shown = false end
end

function thing:showName()
    if not self.name then return end
    local record = self.player.data
    local colour = record.kind == ownRole and "[8FD8FF]" or colours[record.nameColor] or record.nameColor
    self.name.colorStr = look.colour(colour:sub(2, 7))
    self.name.text = record.nickname
end

function thing:refreshHpBar()
    if not self.bar then return end
    local record = self.player.data
    local maxHp, shield = math.max(toNumber(record.maxHp), 1), toNumber(record.shieldHp)
    self.bar:setMaxValue(maxHp)
    self.bar:setValue(math.min(toNumber(record.hp), maxHp))
    self.shield:setEnable(shield > 0)
    if shield > 0 then
        local width = math.max(math.min(shield / maxHp, 1) * barWidth, 12)
        self.shield:SetDimensions(width, 8)
        self.shield:setLocation((width - barWidth) / 2, 11)
    end
end

--- Shows the icons of the first buffs in a row above the name.
function thing:refreshBuffIcon()
    if not (self.headRoot and self.player.data.isShowBuffIcon) then return end
    local iconNames = {}
    self.player.data.buffDataList:forEach(function(buff)
        local name = buffs[buff.buffId] and buffs[buff.buffId].icon
        if name and #iconNames < maxIcons then iconNames[#iconNames + 1] = name end
    end)
    local height = (self.bar and 26 or 10) + (self.name and 36 or 0)
    for i = 1, math.max(#iconNames, #self.icons) do
        local icon, name = self.icons[i], iconNames[i]
        if name and not icon then
            icon = UICreate.createUIAtlasImage(self.headContainer, atlas, name, 0, 0, 32, 32)
            icon:setDepth(4)
            self.icons[i] = icon
        end
        icon:setEnable(name ~= nil)
        if name then
            icon:setAltas(atlas, name)
            icon:setLocation((i - (#iconNames + 1) / 2) * 36, height)
        end
    end
end

--- The height of the buff icons in hundredths of a scene unit. The C++ code shows buffs' names above them.
thing.fightMessageComponent = {fightShowBuffComponent = {getHeight = function() return 40 end}}

--- The C++ code calls this when the actor or building is removed.
function thing:dispose()
    self:dropHead()
    self.player = nil
end

--- The class for the Lua tables of effects, which have no name and no health bar.
local effect = {setPlayer = function() end}
effect.__index = effect

--- The Lua class for the objects of each C++ class. C++ classes that aren't listed use `thing`.
local kinds = {SceneEffect = effect}
Lua_ThingTableGen = {}
function Lua_ThingTableGen.genPlayerTable(kind)
    return setmetatable({}, kinds[kind] or thing)
end

local things = {thing = thing, kinds = kinds}

--- Called in each frame. Sorts the names and bars so that near ones cover distant ones, but only five times a
--- second, because actors move slowly.
local secondsUntilSort = 0
function onFrame(elapsed)
    secondsUntilSort = secondsUntilSort - elapsed
    if secondsUntilSort > 0 or not next(heads) then return end
    local sinceSort = 0.2 - secondsUntilSort
    secondsUntilSort = 0.2
    local camera = ContainerUtil.getConainer "Main Camera".transform.position
    local visibleHeads, distances = {}, {}
    for head in pairs(heads) do
        if head.headRoot.isLive then
            local place = head.headRoot.transform.position
            distances[head] = (place.x - camera.x) ^ 2 + (place.y - camera.y) ^ 2 + (place.z - camera.z) ^ 2
            visibleHeads[#visibleHeads + 1] = head
            head:keepSize(math.sqrt(distances[head]))
        end
        if head.bubbleSeconds then
            head.bubbleSeconds = head.bubbleSeconds - sinceSort
            if head.bubbleSeconds < 0 then head:hideBubble() end
        end
    end
    table.sort(visibleHeads, function(a, b) return distances[a] > distances[b] end)
    for i, head in ipairs(visibleHeads) do head.panel.depth = 3000 + i end
end

-- Finding a target to attack.

--- Whether the player can attack the target with this id. The C++ code calls this and the next function. In
--- both, ids are texts.
function c_isTargetSuit(id)
    local target = ThingUtil.instance:getThingById(int64(id))
    return target ~= nil and target.data.canBeAttacked and target.data.camp_id ~= PlayerData.getInstance().data.camp_id
end

--- Returns the id of the target that is nearest to the player's own role, or "0" if there is none.
function c_findTarget()
    local role = ThingUtil.instance:getThingById(GlobalVar.roleId)
    local from = role and role.currentPoint or Vector3(0)
    local nearest, id = math.huge, "0"
    ThingUtil.instance:getAllSceneThings():forEach(function(other, target)
        local x, z = target.currentPoint.x - from.x, target.currentPoint.z - from.z
        local text = tostring(other)
        if x * x + z * z < nearest and c_isTargetSuit(text) then nearest, id = x * x + z * z, text end
    end)
    return id
end

return things
