-- The window of Brock's forge, where the player finishes three pieces with the hammer.

local look = require "look"
local createPanelWindow = require "town.room"

local forge = createPanelWindow("Lua_ForgeWindow", {
    title = "布洛克铁匠铺", icon = "forge", greeting = "“挑一件吧。火正旺，你来敲最后三锤。”"
})

--- The pieces. `attributeValues` belong to `attributeNames`, and Brock says `praise` when a piece is finished.
local pieces = {
    {
        icon = "lantern", name = "守夜人提灯", nameColour = "B58CFF", attributeValues = {20, 45, 90},
        description = "挂在腰间，走夜路的人心里不慌。\n灯罩是巨魔铜打的，摔下山也不碎。",
        praise = "“灯芯留长一点，它认得回家的路。”"
    },
    {
        icon = "sword", name = "山脊短剑", nameColour = "6FB7FF", attributeValues = {85, 30, 15},
        description = "不长，但从不卡在树丛里。\n剑柄缠着旧琴弦，握着会轻轻作响。",
        praise = "“别拿它切面包。……好吧，切一次。”"
    },
    {
        icon = "shield", name = "镇门圆盾", nameColour = "7BD88F", attributeValues = {25, 95, 30},
        description = "用旧城门的木板做芯，铁边包了两层。\n背面刻着每个举过它的人的名字。",
        praise = "“给你留了一块空白，刻名字用。”"
    }
}
local attributeNames = {"力量", "守护", "光亮"}
local blowsNeeded = 3  -- blows of the hammer until a piece is finished

function forge:buildPanel()
    self.blowCounts = {0, 0, 0}  -- for each piece
    self.pieceButtons = {}
    for i, piece in ipairs(pieces) do
        local pieceButton = look.createButton(self.panel, "", 176, -180 - (i - 1) * 88, 288, "tab")
        pieceButton:addClickFuntion(self, function() self:choosePiece(i) end)
        self:createIcon(self.panel, piece.icon, 68, -180 - (i - 1) * 88, 44)
        look.createLabel(self.panel, piece.name, 108, -180 - (i - 1) * 88, 20)
        self.pieceButtons[i] = pieceButton
    end
    look.createSprite(self.panel, "card", 612, -268, 536, 256)
    self.pieceIcon = self:createIcon(self.panel, pieces[1].icon, 416, -212, 96)
    self.nameLabel = look.createLabel(self.panel, "", 488, -180, 26)
    self.descriptionLabel = look.createLabel(self.panel, "", 488, -212, 20)
    self.descriptionLabel.pivot = Widget.Pivot.upperLeft
    self.descriptionLabel.overflowMethod = Label.Overflow.resizeFreely
    self.descriptionLabel.spacingY = 8
    self.attributeBars = {}
    for i, name in ipairs(attributeNames) do
        local x = 368 + (i - 1) * 168
        look.createLabel(self.panel, name, x, -312, 16, look.faintColour)
        local bar = UICreate.createProgressBar(
            self.panel, look.atlas, "bar_back", look.atlas, "bar", x + 76, -348, 152, 20)
        bar:setBarOffset(4, 4)
        bar:setProLightShow(false)
        bar:setMaxValue(100)
        bar:setDepth(4)
        self.attributeBars[i] = bar
    end
    look.createLabel(self.panel, "炉火", 48, -504, 16, look.faintColour)
    self.heatBar = UICreate.createProgressBar(self.panel, look.atlas, "bar_back", "town", "heat", 300, -504, 400, 24)
    self.heatBar:setBarOffset(4, 4)
    self.heatBar:setProLightShow(false)
    self.heatBar:setMaxValue(blowsNeeded)
    self.heatBar:setDepth(4)
    self.strikeButton = look.createButton(self.panel, "", 720, -504, 320, "gold")
    self.strikeButton:addClickFuntion(self, self.strike)
    self:choosePiece(1)
end

function forge:choosePiece(index)
    local piece = pieces[index]
    self.chosenIndex = index
    for i, button in ipairs(self.pieceButtons) do
        button:setStyle(i == index and look.styles.chosen or look.styles.tab)
    end
    self.pieceIcon:setAltas("town", piece.icon)
    self.nameLabel.text, self.descriptionLabel.text = "[" .. piece.nameColour .. "]" .. piece.name, piece.description
    for i, value in ipairs(piece.attributeValues) do self:growBar(self.attributeBars[i], value) end
    self:refresh()
end

function forge:growBar(bar, value)
    Tween.number(0, value, 0.3, function(shownValue)
        if self.isBuilt then bar:setValue(shownValue) end
    end).ease = "outCubic"
end

function forge:refresh()
    local blowCount = self.blowCounts[self.chosenIndex]
    self.heatBar:setValue(blowCount)
    self.strikeButton:setBtnEnable(blowCount < blowsNeeded)
    self.strikeButton.label = blowCount < blowsNeeded and ("敲第 %d 锤"):format(blowCount + 1) or "打好了"
end

function forge:strike()
    local blowCount = self.blowCounts[self.chosenIndex] + 1
    self.blowCounts[self.chosenIndex] = blowCount
    LuaUtil.playMusic(blowCount < blowsNeeded and "anvil" or "hammer")
    Tween.shake(self.pieceIcon.mainContent, 0.25, Vector3(6, 6, 0))
    self:refresh()
    if blowCount < blowsNeeded then return end
    self:say(pieces[self.chosenIndex].praise .. "布洛克说，明早给你送去。")
end

return forge
