-- The window of Brock's forge, where the player finishes three pieces with the hammer.

local look = require "look"
local room = require "town.room"

local forge = room("Lua_ForgeWindow", {
    title = "布洛克铁匠铺", icon = "forge", words = "“挑一件吧。火正旺，你来敲最后三锤。”"
})

local pieces = {
    {
        icon = "lantern", name = "守夜人提灯", colour = "B58CFF", values = {20, 45, 90},
        text = "挂在腰间，走夜路的人心里不慌。\n灯罩是巨魔铜打的，摔下山也不碎。",
        done = "“灯芯留长一点，它认得回家的路。”"
    },
    {
        icon = "sword", name = "山脊短剑", colour = "6FB7FF", values = {85, 30, 15},
        text = "不长，但从不卡在树丛里。\n剑柄缠着旧琴弦，握着会轻轻作响。",
        done = "“别拿它切面包。……好吧，切一次。”"
    },
    {
        icon = "shield", name = "镇门圆盾", colour = "7BD88F", values = {25, 95, 30},
        text = "用旧城门的木板做芯，铁边包了两层。\n背面刻着每个举过它的人的名字。",
        done = "“给你留了一块空白，刻名字用。”"
    }
}
local attributeNames = {"力量", "守护", "光亮"}
local blowsNeeded = 3  -- blows of the hammer until a piece is finished

function forge:furnish()
    self.blows = {0, 0, 0}
    self.tabs = {}
    for i, piece in ipairs(pieces) do
        local tab = look.button(self.panel, "", 176, -180 - (i - 1) * 88, 288, "tab")
        tab:addClickFuntion(self, function() self:choose(i) end)
        self:draw(self.panel, piece.icon, 68, -180 - (i - 1) * 88, 44)
        look.write(self.panel, piece.name, 108, -180 - (i - 1) * 88, 20)
        self.tabs[i] = tab
    end
    look.sprite(self.panel, "card", 612, -268, 536, 256)
    self.icon = self:draw(self.panel, pieces[1].icon, 416, -212, 96)
    self.title = look.write(self.panel, "", 488, -180, 26)
    self.text = look.write(self.panel, "", 488, -212, 20)
    self.text.pivot = Widget.Pivot.upperLeft
    self.text.overflowMethod = Label.Overflow.resizeFreely
    self.text.spacingY = 8
    self.bars = {}
    for i, name in ipairs(attributeNames) do
        local x = 368 + (i - 1) * 168
        look.write(self.panel, name, x, -312, 16, look.faint)
        local bar = UICreate.createProgressBar(self.panel, look.atlas, "bar_back", look.atlas, "bar", x + 76, -348, 152, 20)
        bar:setBarOffset(4, 4)
        bar:setProLightShow(false)
        bar:setMaxValue(100)
        bar:setDepth(4)
        self.bars[i] = bar
    end
    look.write(self.panel, "炉火", 48, -504, 16, look.faint)
    self.heatBar = UICreate.createProgressBar(self.panel, look.atlas, "bar_back", "town", "heat", 300, -504, 400, 24)
    self.heatBar:setBarOffset(4, 4)
    self.heatBar:setProLightShow(false)
    self.heatBar:setMaxValue(blowsNeeded)
    self.heatBar:setDepth(4)
    self.strikeButton = look.button(self.panel, "", 720, -504, 320, "gold")
    self.strikeButton:addClickFuntion(self, self.hammer)
    self:choose(1)
end

function forge:choose(number)
    local piece = pieces[number]
    self.chosen = number
    for i, tab in ipairs(self.tabs) do tab:setStyle(i == number and look.styles.chosen or look.styles.tab) end
    self.icon:setAltas("town", piece.icon)
    self.title.text, self.text.text = "[" .. piece.colour .. "]" .. piece.name, piece.text
    for i, value in ipairs(piece.values) do self:growBar(self.bars[i], value) end
    self:refresh()
end

function forge:growBar(bar, value)
    Tween.number(0, value, 0.3, function(now) if self.isBuilt then bar:setValue(now) end end).ease = "outCubic"
end

function forge:refresh()
    local blowCount = self.blows[self.chosen]
    self.heatBar:setValue(blowCount)
    self.strikeButton:setBtnEnable(blowCount < blowsNeeded)
    self.strikeButton.label = blowCount < blowsNeeded and ("敲第 %d 锤"):format(blowCount + 1) or "打好了"
end

function forge:hammer()
    local blowCount = self.blows[self.chosen] + 1
    self.blows[self.chosen] = blowCount
    LuaUtil.playMusic(blowCount < blowsNeeded and "anvil" or "hammer")
    Tween.shake(self.icon.mainContent, 0.25, Vector3(6, 6, 0))
    self:refresh()
    if blowCount < blowsNeeded then return end
    self:say(pieces[self.chosen].done .. "布洛克说，明早给你送去。")
end

return forge
