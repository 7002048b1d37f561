-- The window of the star tower. Its button summons three heroes, one after the other. Each is sent by a star.

local look = require "look"
local room = require "town.room"
local heroes = require "tables.tb_hero"

local stars = room("Lua_SummonWindow", {title = "观星塔", icon = "stars", words = "望远镜还对着占星人最后看的那片天。"})
stars.atlases = {"town", "hero"}

local answers = {
    {hero = 1006, craft = "弓手", words = "“我顺着光射了一箭，\n箭落在你们的屋顶上。\n梯子借我一下？”"},
    {hero = 1005, craft = "医者", words = "“星星说这里有人咳嗽。\n我带了蜂蜜，还有一首不太长的歌。”"},
    {hero = 1004, craft = "法师", words = "“谁在半夜敲天空？\n……算了，我本来也没睡。\n茶在哪儿？”"}
}
local greeting = 11
local calledCount = 0

function stars:furnish()
    look.sprite(self.panel, "card", 240, -296, 416, 312)
    self:addSprite("light", 240, -292, 304, 304, 2)
    self.stone = self:addSprite("stone", 240, -412, 208, 75, 3)
    self.lights = {}
    for i = 1, #answers do self.lights[i] = self:draw(self.panel, "star_lit", 560 + (i - 1) * 96, -184, 72) end
    self.title = look.write(self.panel, "", 496, -264, 26)
    self.text = look.write(self.panel, "", 496, -304, 20)
    self.text.pivot = Widget.Pivot.upperLeft
    self.text.overflowMethod = Label.Overflow.resizeHeight
    self.text:SetDimensions(384, 28)
    self.text.spacingY = 10
    self.callButton = look.button(self.panel, "", 456, -504, 320, "gold")
    self.callButton:addClickFuntion(self, self.callStar)
    self:refresh()
end

function stars:refresh()
    for i, light in ipairs(self.lights) do light:setAltas("town", i > calledCount and "star_lit" or "star_dark") end
    local isOver = calledCount == #answers
    self.callButton.label = isOver and "星星都睡了" or "呼唤一颗星"
    self.callButton:setBtnEnable(not isOver)
    local answer = answers[calledCount]
    self.title.text = answer and ("%s  [94A3C6]%s"):format(heroes[answer.hero].name, answer.craft) or "夜空很安静"
    self.text.text = answer and answer.words or "对着镜筒轻轻说一声“晚上好”，\n醒着的星星就会回答。"
    self:showHero(answer)
end

--- Creates a sprite behind the hero or under his feet.
function stars:addSprite(name, x, y, width, height, depth)
    local sprite = UICreate.createUIAtlasImage(self.panel, "hero", name, x, y, width, height)
    sprite:setDepth(depth)
    return sprite
end

--- Shows the hero whom the player has summoned last. `answer` is nil if there is none yet.
function stars:showHero(answer)
    if not answer then return end
    if not self.heroModel then
        self.heroModel = ModelPlayer(self.panel)
        self.heroModel:setLayer(5)
        self.heroModel:setPosition(240, -414, -300)
        self.heroModel:SetRenderQueue(self.stone)
    end
    local record = FightHeroData()
    record.objId, record.kind, record.hp = answer.hero * 100 + 1, 5, 1
    self.heroModel:init(record, Vector3(0, 180, 0), 116)
    self.heroModel:setAction(greeting)
end

function stars:clear()
    if self.heroModel then self.heroModel:dispose() end
end

function stars:callStar()
    calledCount = calledCount + 1
    LuaUtil.playMusic "harp"
    local light = self.lights[calledCount]
    Tween.scale(light.mainContent, 1.4, 0.15).onEnd = function()
        if self.isBuilt then Tween.scale(light.mainContent, 1, 0.2) end
    end
    self:refresh()
end

--- Called when the player has logged out.
function stars.startAnew() calledCount = 0 end

return stars
