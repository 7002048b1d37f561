-- The window of the star tower. Its button summons three heroes, one after the other. Each is sent by a star.

local look = require "look"
local createPanelWindow = require "town.room"
local heroes = require "tables.tb_hero"

local starTower = createPanelWindow("Lua_SummonWindow", {
    title = "观星塔", icon = "stars", greeting = "望远镜还对着占星人最后看的那片天。"
})
starTower.atlases = {"town", "hero"}

--- The heroes in the order in which they are summoned, and what they say.
local summonedHeroes = {
    {heroId = 1006, career = "弓手", words = "“我顺着光射了一箭，\n箭落在你们的屋顶上。\n梯子借我一下？”"},
    {heroId = 1005, career = "医者", words = "“星星说这里有人咳嗽。\n我带了蜂蜜，还有一首不太长的歌。”"},
    {heroId = 1004, career = "法师", words = "“谁在半夜敲天空？\n……算了，我本来也没睡。\n茶在哪儿？”"}
}
local greetAction = 11
local summonedCount = 0  -- how many of these heroes the player has already summoned

function starTower:buildPanel()
    look.createSprite(self.panel, "card", 240, -296, 416, 312)
    self:createHeroSprite("light", 240, -292, 304, 304, 2)
    self.stone = self:createHeroSprite("stone", 240, -412, 208, 75, 3)
    self.stars = {}
    for i = 1, #summonedHeroes do
        self.stars[i] = self:createIcon(self.panel, "star_lit", 560 + (i - 1) * 96, -184, 72)
    end
    self.heroLabel = look.createLabel(self.panel, "", 496, -264, 26)
    self.wordsLabel = look.createLabel(self.panel, "", 496, -304, 20)
    self.wordsLabel.pivot = Widget.Pivot.upperLeft
    self.wordsLabel.overflowMethod = Label.Overflow.resizeHeight
    self.wordsLabel:SetDimensions(384, 28)
    self.wordsLabel.spacingY = 10
    self.summonButton = look.createButton(self.panel, "", 456, -504, 320, "gold")
    self.summonButton:addClickFuntion(self, self.summonNextHero)
    self:refresh()
end

function starTower:refresh()
    for i, star in ipairs(self.stars) do star:setAltas("town", i > summonedCount and "star_lit" or "star_dark") end
    local isOver = summonedCount == #summonedHeroes
    self.summonButton.label = isOver and "星星都睡了" or "呼唤一颗星"
    self.summonButton:setBtnEnable(not isOver)
    local latestHero = summonedHeroes[summonedCount]
    self.heroLabel.text =
        latestHero and ("%s  [94A3C6]%s"):format(heroes[latestHero.heroId].name, latestHero.career) or "夜空很安静"
    self.wordsLabel.text = latestHero and latestHero.words or "对着镜筒轻轻说一声“晚上好”，\n醒着的星星就会回答。"
    self:showHero(latestHero)
end

--- Creates a sprite behind the hero or under his feet.
function starTower:createHeroSprite(spriteName, x, y, width, height, depth)
    local sprite = UICreate.createUIAtlasImage(self.panel, "hero", spriteName, x, y, width, height)
    sprite:setDepth(depth)
    return sprite
end

--- Shows the hero whom the player has summoned last, an element of `summonedHeroes`. It is nil if there is none yet.
function starTower:showHero(latestHero)
    if not latestHero then return end
    if not self.heroModel then
        self.heroModel = ModelPlayer(self.panel)
        self.heroModel:setLayer(5)
        self.heroModel:setPosition(240, -414, -300)
        self.heroModel:SetRenderQueue(self.stone)
    end
    local record = FightHeroData()
    record.objId, record.kind, record.hp = latestHero.heroId * 100 + 1, 5, 1
    self.heroModel:init(record, Vector3(0, 180, 0), 116)
    self.heroModel:setAction(greetAction)
end

function starTower:clear()
    if self.heroModel then self.heroModel:dispose() end
end

function starTower:summonNextHero()
    summonedCount = summonedCount + 1
    LuaUtil.playMusic "harp"
    local star = self.stars[summonedCount]
    Tween.scale(star.mainContent, 1.4, 0.15).onEnd = function()
        if self.isBuilt then Tween.scale(star.mainContent, 1, 0.2) end
    end
    self:refresh()
end

--- Called when the player has logged out.
function starTower.reset() summonedCount = 0 end

return starTower
