-- The window that presents a hero. His model stands between sprites: a light and a stone behind him, a ribbon
-- in front of his feet. The player turns him with a finger. With each tap, he makes another gesture.

local look = require "look"
local createPanelWindow = require "town.room"
local heroes = require "tables.tb_hero"

local heroWindow = createPanelWindow("Lua_HeroWindow", {title = "英雄", icon = "hall", greeting = ""})
heroWindow.atlases = {"town", "hero"}

local heroIds = {1001, 1002, 1003, 1004, 1005, 1006}
heroWindow.careerNames = {"战士", "守卫", "法师", "医者", "弓手"}  -- by the column "carrer" of tb_hero
--- The attributes that the window shows. `column` is the attribute's column in tb_hero.
local attributes = {
    {column = "life", name = "生命", icon = "life", barSprite = "health", maxValue = 1500},
    {column = "attack", name = "攻击", icon = "sword", barSprite = "bar", maxValue = 120},
    {column = "defence", name = "防御", icon = "shield", barSprite = "mana", maxValue = 120}
}
local gestures = {11, 12, 24, 13}  -- actions of the hero: he greets, cheers, shows off and bows
local heroX = 224                  -- the x position of the hero

local function makeSprite(parent, spriteName, x, y, width, height, depth)
    local sprite = UICreate.createUIAtlasImage(parent, "hero", spriteName, x, y, width, height)
    sprite:setDepth(depth)
    return sprite
end

function heroWindow:buildPanel()
    local panel = self.panel
    local light = makeSprite(panel, "light", heroX, -280, 440, 440, 2)
    local isLit = false
    light.alpha = 0
    local stone = makeSprite(panel, "stone", heroX, -470, 264, 95, 3)
    for _, arrow in ipairs {{icon = "before", step = -1}, {icon = "next", step = 1}} do
        local button = look.createButton(panel, "", heroX + arrow.step * 160, -284, 72, "tab")
        button:setIcon("hero", arrow.icon, 0, 1, 1)
        button:addClickFuntion(self, function() self:chooseHero(self.heroIndex + arrow.step) end)
    end
    -- The hero must be drawn in front of the stone and behind the ribbon. These two sprites have the same
    -- atlas, so they would normally be drawn together. The invisible touch area that setRotEnable() creates
    -- prevents that, because it lies between them and has another atlas.
    self.heroModel = ModelPlayer(panel)
    self.heroModel:addLuaLoadedCallBack(self, function()
        if isLit then return end
        isLit = true
        Tween.number(0, 1, 0.4, function(alpha) if self.isBuilt then light.alpha = alpha end end)
    end)
    self.heroModel:setLayer(5)
    self.heroModel:setPosition(heroX, -472, -300)
    self.heroModel:SetRenderQueue(stone)
    self.heroModel:setRotEnable(true, heroX, -284, 208, 400, 6)
    makeSprite(panel, "ribbon", heroX, -492, 344, 86, 8)
    self.nameLabel = look.createTitle(panel, "", heroX, -483)
    self.nameLabel:setDepth(10)

    self.careerLabel = look.createLabel(panel, "", 448, -136, 26, look.goldColour)
    self.aboutLabel = look.createLabel(panel, "", 448, -176, 20)
    self.aboutLabel.pivot = Widget.Pivot.upperLeft
    self.aboutLabel.overflowMethod = Label.Overflow.resizeHeight
    self.aboutLabel.spacingY = 8
    self.aboutLabel:SetDimensions(432, 28)
    look.createSprite(panel, "card", 664, -392, 432, 240)
    self.attributeRows = {}
    for i, attribute in ipairs(attributes) do
        local y = -320 - (i - 1) * 72
        makeSprite(panel, attribute.icon, 488, y, 40, 40, 5)
        look.createLabel(panel, attribute.name, 524, y + 14, 16, look.faintColour)
        local bar = UICreate.createProgressBar(
            panel, look.atlas, "bar_back", look.atlas, attribute.barSprite, 636, y - 14, 224, 20)
        bar:setBarOffset(4, 4)
        bar:setProLightShow(false)
        bar:setMaxValue(attribute.maxValue)
        bar:setDepth(5)
        self.attributeRows[i] = {bar = bar, valueLabel = look.createLabel(panel, "", 776, y - 14, 20)}
    end
    self.tapListener = MsgUtil.addEventListener("UICAMERA_CLICK", self, self.onTap)
end

--- Shows the hero with this id from "tb_hero".
function heroWindow:show(heroId)
    for i, id in ipairs(heroIds) do
        if id == heroId then return self:chooseHero(i) end
    end
    self:chooseHero(1)
end

function heroWindow:chooseHero(index)
    self.heroIndex = (index - 1) % #heroIds + 1
    local id = heroIds[self.heroIndex]
    local hero = heroes[id]
    self.nameLabel.text, self.careerLabel.text, self.aboutLabel.text =
        hero.name, self.careerNames[hero.carrer], hero.about
    for i, attribute in ipairs(attributes) do
        self.attributeRows[i].bar:setValue(hero[attribute.column])
        self.attributeRows[i].valueLabel.text = tostring(hero[attribute.column])
    end
    local record = FightHeroData()
    -- The row of tb_hero_clothes with the hero's first clothes, and the kind of a hero, see client/data/AnKind.h.
    record.objId, record.kind, record.hp, record.isShowName = id * 100 + 1, 5, 1, false
    self.gestureIndex = 1
    self.heroModel:init(record, Vector3(0, 180, 0), 160)
    self.heroModel:setAction(gestures[1])
end

--- Called after a tap anywhere on the screen, but not after a finger has turned the hero.
function heroWindow:onTap()
    local tappedObject = GlobalVar.uiCam2D:objectAt(engine.Input.getInstance().pointer)
    -- "rotBg" is the touch area that setRotEnable() has created over the hero.
    if not tappedObject or tappedObject.name ~= "rotBg" then return end
    self.gestureIndex = self.gestureIndex % #gestures + 1
    self.heroModel:setAction(gestures[self.gestureIndex])
end

function heroWindow:clear()
    MsgUtil.removeEventListener("UICAMERA_CLICK", self.tapListener)
    self.heroModel:dispose()
end

return heroWindow
