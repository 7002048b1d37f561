-- Everything that stands in a scene, like actors and buildings, has a Lua table. The functions of this script
-- show a name, a health bar and buffs above the actor or building. The C++ code gets the table from
-- Lua_ThingTableGen.genPlayerTable() and calls its functions. It also places `headRoot` above the model and
-- turns it to the camera. In a fight, it shows `headContainer` only while something happens to the fighter.

local look = require "look"
local buffs = require "tables.tb_buff"

local atlas = "heads"
local barWidth, barHeight = 112, 14
local maxBuffIcons = 5
local ownRoleKind = 1  -- the kind of the player's own role, see client/data/AnKind.h

--- The C++ code's colours for the names of enemies, townspeople and others, and their replacements.
local nameColours = {["[FF0000]"] = "[F77F5E]", ["[FFFF00]"] = "[FFB547]", ["[FFFFFF]"] = "[E8EDF7]"}

local thingsWithHead = {}  -- all tables that have a `headRoot`
local thing = {}           -- the class of these tables
thing.__index = thing

--- Converts a number that may be a 64-bit integer.
local function toNumber(value) return tonumber(tostring(value)) end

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
    thingsWithHead[self] = true
    self.headContainer = UICreate.createHolon(self.headRoot)
    local parent = self.headContainer
    if record.isShowHpBar then
        local isFoe = record.nameColor == "[FF0000]"
        self.healthBar = UICreate.createProgressBar(parent, atlas, "bar_back", atlas, isFoe and "foe" or "friend", 0, 0,
                                                    barWidth, barHeight)
        self.healthBar:setBarOffset(4, 4)
        self.healthBar:setProLightShow(false)
        self.healthBar:setDepth(2)
        self.shieldBar = UICreate.createUIAtlasImage(parent, atlas, "shield", 0, 0, barWidth, 6)
        self.shieldBar:setDepth(8)
    end
    if record.isShowName then
        self.nameLabel = look.createTitle(parent, "", 0, self.healthBar and 26 or 10, look.textColour)
        self.nameLabel.widget.hasMarks = false  -- otherwise players could use colours and links in their names
        self.nameLabel.fontStyle = engine.FontStyle.bold
        self.nameLabel.effectStyle = 3  -- a full outline
        self.nameLabel.effectColorStr = look.hexColour "0E1424"
        self.nameLabel:setEffectDistance(2, 2)
        self.nameLabel:setDepth(6)
    end
    self.buffIcons = {}
end

function thing:hideBubble() self.bubble.shown, self.bubbleSecondsLeft = false, nil end

local maxBubbleWidth = 520
--- Shows a speech bubble for as long as it takes to read the text, and hides the bubbles of others nearby.
function thing:say(text)
    if not (self.nameLabel and self.headRoot.shown) then return end
    local position = self.player.currentPoint
    for other in pairs(thingsWithHead) do
        local otherPosition = other.bubbleSecondsLeft and other.player.currentPoint
        if otherPosition and (otherPosition.x - position.x) ^ 2 + (otherPosition.z - position.z) ^ 2 < 300 ^ 2 then
            other:hideBubble()
        end
    end
    if not self.bubble then
        self.bubble = UICreate.createHolon(self.headContainer)
        self.bubbleBackground = look.createSprite(self.bubble, "panel", 0, 0, 0, 0, 1)
        self.bubbleLabel = look.createLabel(self.bubble, "", 0, 0, 26)
        self.bubbleLabel.pivot = Widget.Pivot.centre
        self.bubbleLabel.widget.hasMarks = false  -- otherwise players could use colours and links here
    end
    self.bubbleLabel.overflowMethod = Label.Overflow.resizeFreely
    self.bubbleLabel.text = text
    if self.bubbleLabel.width > maxBubbleWidth then
        self.bubbleLabel.overflowMethod = Label.Overflow.resizeHeight
        self.bubbleLabel:SetDimensions(maxBubbleWidth, 30)
    end
    local textSize = self.bubbleLabel.printedSize
    self.bubbleBackground:SetDimensions(textSize.x + 32, textSize.y + 24)
    self.bubble.transform.localPosition = Vector3(0, (self.healthBar and 42 or 30) + textSize.y / 2 + 20, 0)
    self.bubble.shown = true
    self.bubbleSecondsLeft = 2.5 + #text / 20
end

--- Removes everything that is shown above the actor or building.
function thing:removeHead()
    if not self.headRoot then return end
    WindowMananger.returnToPool(self.headRoot.transform)
    self.headRoot:destroy()
    thingsWithHead[self] = nil
    self.headRoot, self.headContainer, self.healthBar, self.shieldBar, self.nameLabel = nil, nil, nil, nil, nil
    self.bubble, self.bubbleSecondsLeft = nil, nil
end

--- The C++ code calls this when the model is loaded, and when hidden names are shown again.
function thing:loadBodyComplete()
    local record = self.player.data
    if not (record.isShowName or record.isShowHpBar) then return self:hideName() end
    if record.isShowName and not self.nameLabel or record.isShowHpBar and not self.healthBar then
        self:removeHead()
        self:buildHead()
    end
    self.headRoot.shown = true
    self:showName()
    self:refreshHpBar()
    self:refreshBuffIcon()
end

--- Gives names the same size on the screen at any distance. Health bars become smaller with the distance.
local scalePerMetre = 0.05
function thing:scaleForDistance(distance)
    if not self.nameLabel or self.healthBar then return end
    local scale = distance * scalePerMetre
    self.headContainer.transform.localScale = Vector3(scale, scale, scale)
end

function thing:hideName()
    if self.headRoot then self.headRoot.shown = false end
end

function thing:showName()
    if not self.nameLabel then return end
    local record = self.player.data
    local colour = record.kind == ownRoleKind and "[8FD8FF]" or nameColours[record.nameColor] or record.nameColor
    self.nameLabel.colorStr = look.hexColour(colour:sub(2, 7))
    self.nameLabel.text = record.nickname
end

function thing:refreshHpBar()
    if not self.healthBar then return end
    local record = self.player.data
    local maxHp, shieldHp = math.max(toNumber(record.maxHp), 1), toNumber(record.shieldHp)
    self.healthBar:setMaxValue(maxHp)
    self.healthBar:setValue(math.min(toNumber(record.hp), maxHp))
    self.shieldBar:setEnable(shieldHp > 0)
    if shieldHp > 0 then
        local width = math.max(math.min(shieldHp / maxHp, 1) * barWidth, 12)
        self.shieldBar:SetDimensions(width, 8)
        self.shieldBar:setLocation((width - barWidth) / 2, 11)
    end
end

--- Shows the icons of the first buffs in a row above the name.
function thing:refreshBuffIcon()
    if not (self.headRoot and self.player.data.isShowBuffIcon) then return end
    local iconNames = {}
    self.player.data.buffDataList:forEach(function(buff)
        local iconName = buffs[buff.buffId] and buffs[buff.buffId].icon
        if iconName and #iconNames < maxBuffIcons then iconNames[#iconNames + 1] = iconName end
    end)
    local y = (self.healthBar and 26 or 10) + (self.nameLabel and 36 or 0)
    for i = 1, math.max(#iconNames, #self.buffIcons) do
        local icon, iconName = self.buffIcons[i], iconNames[i]
        if iconName and not icon then
            icon = UICreate.createUIAtlasImage(self.headContainer, atlas, iconName, 0, 0, 32, 32)
            icon:setDepth(4)
            self.buffIcons[i] = icon
        end
        icon:setEnable(iconName ~= nil)
        if iconName then
            icon:setAltas(atlas, iconName)
            icon:setLocation((i - (#iconNames + 1) / 2) * 36, y)
        end
    end
end

--- The height of the buff icons in hundredths of a scene unit. The C++ code shows buffs' names above them.
thing.fightMessageComponent = {fightShowBuffComponent = {getHeight = function() return 40 end}}

--- The C++ code calls this when the actor or building is removed.
function thing:dispose()
    self:removeHead()
    self.player = nil
end

--- The class for the Lua tables of effects, which have no name and no health bar.
local effect = {setPlayer = function() end}
effect.__index = effect

--- The Lua class for the objects of each C++ class. C++ classes that aren't listed use `thing`.
local luaClasses = {SceneEffect = effect}
Lua_ThingTableGen = {}
function Lua_ThingTableGen.genPlayerTable(className)
    return setmetatable({}, luaClasses[className] or thing)
end

local things = {baseClass = thing, luaClasses = luaClasses}

--- Called in each frame. Sorts the names and bars so that near ones cover distant ones, but only five times a
--- second, because actors move slowly.
local secondsUntilSort = 0
function onFrame(elapsedSeconds)
    secondsUntilSort = secondsUntilSort - elapsedSeconds
    if secondsUntilSort > 0 or not next(thingsWithHead) then return end
    local secondsSinceSort = 0.2 - secondsUntilSort
    secondsUntilSort = 0.2
    local camera = ContainerUtil.getConainer "Main Camera".transform.position
    local visibleThings, squaredDistances = {}, {}
    for each in pairs(thingsWithHead) do
        if each.headRoot.isLive then
            local position = each.headRoot.transform.position
            squaredDistances[each] =
                (position.x - camera.x) ^ 2 + (position.y - camera.y) ^ 2 + (position.z - camera.z) ^ 2
            visibleThings[#visibleThings + 1] = each
            each:scaleForDistance(math.sqrt(squaredDistances[each]))
        end
        if each.bubbleSecondsLeft then
            each.bubbleSecondsLeft = each.bubbleSecondsLeft - secondsSinceSort
            if each.bubbleSecondsLeft < 0 then each:hideBubble() end
        end
    end
    table.sort(visibleThings, function(a, b) return squaredDistances[a] > squaredDistances[b] end)
    for i, each in ipairs(visibleThings) do each.panel.depth = 3000 + i end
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
    local rolePosition = role and role.currentPoint or Vector3(0)
    local nearestSquaredDistance, nearestId = math.huge, "0"
    ThingUtil.instance:getAllSceneThings():forEach(function(id, target)
        local x, z = target.currentPoint.x - rolePosition.x, target.currentPoint.z - rolePosition.z
        local idText = tostring(id)
        if x * x + z * z < nearestSquaredDistance and c_isTargetSuit(idText) then
            nearestSquaredDistance, nearestId = x * x + z * z, idText
        end
    end)
    return nearestId
end

return things
