-- What the scripts keep about each thing in a scene, and what shows above it: a name, a bar for its health, its buffs.
-- The core asks for a table as soon as there is a thing, and calls the functions below whenever they concern it. It
-- places `headRoot` above the model and turns it to the camera; in a fight it shows `headContainer` only while
-- something happens to that fighter.

local look = require "look"
local buffs = require "tables.tb_buff"

local atlas = "heads"
local barWidth, barHeight = 112, 14
local mostIcons = 5
local own = 1  -- the kind of thing that the player himself is

--- The core's colours for friends and foes, and what they look like in this game.
local colours = {["[FF0000]"] = "[F77F5E]", ["[FFFF00]"] = "[FFB547]", ["[FFFFFF]"] = "[E8EDF7]"}

local heads = {}  -- all things that have something above them
local thing = {}
thing.__index = thing

local function part(id) return tonumber(tostring(id)) end

function thing:setPlayer(player) self.player = player end

--- Builds what shows above the thing, as soon as there is something to show.
function thing:buildHead()
    local record = self.player.data
    self.headRoot = UICreate.createHolon(self.player.root)
    self.headRoot.name = "head"
    self.headRoot.transform.localScale = Vector3(0.014, 0.014, 0.014)
    self.panel = self.headRoot:add "Panel"  -- so that nothing else is painted anew while it turns
    self.panel.queueMode = Panel.QueueMode.startAt  -- after the scene, whatever windows there are
    self.panel.startingQueue = 3500
    heads[self] = true
    self.headContainer = UICreate.createHolon(self.headRoot)
    local place = self.headContainer
    if record.isShowHpBar then
        local foe = record.nameColor == "[FF0000]"
        self.bar = UICreate.createProgressBar(place, atlas, "bar_back", atlas, foe and "foe" or "friend", 0, 0,
                                              barWidth, barHeight)
        self.bar:setBarOffset(4, 4)
        self.bar:setProLightShow(false)
        self.bar:setDepth(2)
        self.shield = UICreate.createUIAtlasImage(place, atlas, "shield", 0, 0, barWidth, 6)
        self.shield:setDepth(8)
    end
    if record.isShowName then
        self.name = look.title(place, "", 0, self.bar and 26 or 10, look.letters)
        self.name.widget.hasMarks = false  -- or players could use colours and links in their names
        self.name.fontStyle = engine.FontStyle.bold
        self.name.effectStyle = 3
        self.name.effectColorStr = look.colour "0E1424"
        self.name:setEffectDistance(2, 2)
        self.name:setDepth(6)
    end
    self.icons = {}
end

function thing:fallSilent() self.bubble.shown, self.speaksFor = false, nil end

local widestWords = 520
--- Shows words above the name for as long as it takes to read them. Others who stand near are silent then.
function thing:say(text)
    if not (self.name and self.headRoot.shown) then return end
    local here = self.player.currentPoint
    for other in pairs(heads) do
        local there = other.speaksFor and other.player.currentPoint
        if there and (there.x - here.x) ^ 2 + (there.z - here.z) ^ 2 < 300 ^ 2 then other:fallSilent() end
    end
    if not self.bubble then
        self.bubble = UICreate.createHolon(self.headContainer)
        self.bubbleBack = look.sprite(self.bubble, "panel", 0, 0, 0, 0, 1)
        self.words = look.write(self.bubble, "", 0, 0, 26)
        self.words.pivot = Widget.Pivot.centre
        self.words.widget.hasMarks = false  -- they may come from any player
    end
    self.words.overflowMethod = Label.Overflow.resizeFreely
    self.words.text = text
    if self.words.width > widestWords then
        self.words.overflowMethod = Label.Overflow.resizeHeight
        self.words:SetDimensions(widestWords, 30)
    end
    local size = self.words.printedSize
    self.bubbleBack:SetDimensions(size.x + 32, size.y + 24)
    self.bubble.transform.localPosition = Vector3(0, (self.bar and 42 or 30) + size.y / 2 + 20, 0)
    self.bubble.shown = true
    self.speaksFor = 2.5 + #text / 20
end

function thing:dropHead()
    if not self.headRoot then return end
    WindowMananger.returnToPool(self.headRoot.transform)
    self.headRoot:destroy()
    heads[self] = nil
    self.headRoot, self.headContainer, self.bar, self.shield, self.name = nil, nil, nil, nil, nil
    self.bubble, self.speaksFor = nil, nil
end

--- The core calls this when the model is loaded, or when names are to be shown again.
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

--- Names have the same size on the screen, however far away somebody is. Bars shrink with their fighters.
local farness = 0.05
function thing:keepSize(away)
    if not self.name or self.bar then return end
    local size = away * farness
    self.headContainer.transform.localScale = Vector3(size, size, size)
end

function thing:hideName()
    if self.headRoot then self.headRoot.shown = false end
end

function thing:showName()
    if not self.name then return end
    local record = self.player.data
    local colour = record.kind == own and "[8FD8FF]" or colours[record.nameColor] or record.nameColor
    self.name.colorStr = look.colour(colour:sub(2, 7))
    self.name.text = record.nickname
end

function thing:refreshHpBar()
    if not self.bar then return end
    local record = self.player.data
    local most, shield = math.max(part(record.maxHp), 1), part(record.shieldHp)
    self.bar:setMaxValue(most)
    self.bar:setValue(math.min(part(record.hp), most))
    self.shield:setEnable(shield > 0)
    if shield > 0 then
        local width = math.max(math.min(shield / most, 1) * barWidth, 12)
        self.shield:SetDimensions(width, 8)
        self.shield:setLocation((width - barWidth) / 2, 11)
    end
end

--- Shows the icons of the first buffs in a row above the name.
function thing:refreshBuffIcon()
    if not (self.headRoot and self.player.data.isShowBuffIcon) then return end
    local names = {}
    self.player.data.buffDataList:forEach(function(buff)
        local name = buffs[buff.buffId] and buffs[buff.buffId].icon
        if name and #names < mostIcons then names[#names + 1] = name end
    end)
    local height = (self.bar and 26 or 10) + (self.name and 36 or 0)
    for i = 1, math.max(#names, #self.icons) do
        local icon, name = self.icons[i], names[i]
        if name and not icon then
            icon = UICreate.createUIAtlasImage(self.headContainer, atlas, name, 0, 0, 32, 32)
            icon:setDepth(4)
            self.icons[i] = icon
        end
        icon:setEnable(name ~= nil)
        if name then
            icon:setAltas(atlas, name)
            icon:setLocation((i - (#names + 1) / 2) * 36, height)
        end
    end
end

--- The height above which the core shows the words of a fight.
thing.fightMessageComponent = {fightShowBuffComponent = {getHeight = function() return 40 end}}

--- The core calls this when the thing is removed.
function thing:dispose()
    self:dropHead()
    self.player = nil
end

--- An effect has nothing above it.
local effect = {setPlayer = function() end}
effect.__index = effect

--- Classes for kinds of actors whose tables differ from the others.
local kinds = {SceneEffect = effect}
Lua_ThingTableGen = {}
function Lua_ThingTableGen.genPlayerTable(kind)
    return setmetatable({}, kinds[kind] or thing)
end

local things = {thing = thing, kinds = kinds}

--- Draws near heads before distant ones. People only walk, so a few times a second is enough.
local untilOrder = 0
function onFrame(elapsed)
    untilOrder = untilOrder - elapsed
    if untilOrder > 0 or not next(heads) then return end
    local passed = 0.2 - untilOrder
    untilOrder = 0.2
    local eye = ContainerUtil.getConainer "Main Camera".transform.position
    local order, away = {}, {}
    for head in pairs(heads) do
        if head.headRoot.isLive then
            local place = head.headRoot.transform.position
            away[head] = (place.x - eye.x) ^ 2 + (place.y - eye.y) ^ 2 + (place.z - eye.z) ^ 2
            order[#order + 1] = head
            head:keepSize(math.sqrt(away[head]))
        end
        if head.speaksFor then
            head.speaksFor = head.speaksFor - passed
            if head.speaksFor < 0 then head:fallSilent() end
        end
    end
    table.sort(order, function(a, b) return away[a] > away[b] end)
    for i, head in ipairs(order) do head.panel.depth = 3000 + i end
end

-- Finding somebody to fight.

--- The core passes ids as texts, and gets them as texts.
function c_isTargetSuit(id)
    local target = ThingUtil.instance:getThingById(int64(id))
    return target ~= nil and target.data.canBeAttacked and target.data.camp_id ~= PlayerData.getInstance().data.camp_id
end

--- The id of the nearest target to the player's own role; "0" when there is none.
function c_findTarget()
    local own = ThingUtil.instance:getThingById(GlobalVar.roleId)
    local from = own and own.currentPoint or Vector3(0)
    local nearest, id = math.huge, "0"
    ThingUtil.instance:getAllSceneThings():forEach(function(other, target)
        local x, z = target.currentPoint.x - from.x, target.currentPoint.z - from.z
        local text = tostring(other)
        if x * x + z * z < nearest and c_isTargetSuit(text) then nearest, id = x * x + z * z, text end
    end)
    return id
end

return things
