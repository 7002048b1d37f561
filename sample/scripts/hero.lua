-- The window that presents a hero. His model stands between sprites: a light and a stone behind him, a ribbon
-- in front of his feet. The player turns him with a finger. With each tap, he makes another gesture.

local look = require "look"
local room = require "town.room"
local heroes = require "tables.tb_hero"

local window = room("Lua_HeroWindow", {title = "英雄", icon = "hall", words = ""})
window.atlases = {"town", "hero"}

local heroIds = {1001, 1002, 1003, 1004, 1005, 1006}
window.crafts = {"战士", "守卫", "法师", "医者", "弓手"}
local attributes = {
    {"life", "生命", "life", "health", 1500},
    {"attack", "攻击", "sword", "bar", 120},
    {"defence", "防御", "shield", "mana", 120}
}
local gestures = {11, 12, 24, 13}  -- actions of the hero: he greets, cheers, shows off and bows
local heroX = 224                  -- the x position of the hero

local function makeSprite(parent, name, x, y, width, height, depth)
    local image = UICreate.createUIAtlasImage(parent, "hero", name, x, y, width, height)
    image:setDepth(depth)
    return image
end

function window:furnish()
    local panel = self.panel
    local light = makeSprite(panel, "light", heroX, -280, 440, 440, 2)
    local isLit = false
    light.alpha = 0
    local stone = makeSprite(panel, "stone", heroX, -470, 264, 95, 3)
    for _, arrow in ipairs {{"before", -1}, {"next", 1}} do
        local button = look.button(panel, "", heroX + arrow[2] * 160, -284, 72, "tab")
        button:setIcon("hero", arrow[1], 0, 1, 1)
        button:addClickFuntion(self, function() self:choose(self.number + arrow[2]) end)
    end
    -- The hero must be drawn in front of the stone and behind the ribbon. These two sprites have the same
    -- atlas, so they would normally be drawn together. The invisible touch area that setRotEnable() creates
    -- prevents that, because it lies between them and has another atlas.
    self.hero = ModelPlayer(panel)
    self.hero:addLuaLoadedCallBack(self, function()
        if isLit then return end
        isLit = true
        Tween.number(0, 1, 0.4, function(alpha) if self.isBuilt then light.alpha = alpha end end)
    end)
    self.hero:setLayer(5)
    self.hero:setPosition(heroX, -472, -300)
    self.hero:SetRenderQueue(stone)
    self.hero:setRotEnable(true, heroX, -284, 208, 400, 6)
    makeSprite(panel, "ribbon", heroX, -492, 344, 86, 8)
    self.ribbon = look.title(panel, "", heroX, -483)
    self.ribbon:setDepth(10)

    self.craft = look.write(panel, "", 448, -136, 26, look.gold)
    self.about = look.write(panel, "", 448, -176, 20)
    self.about.pivot = Widget.Pivot.upperLeft
    self.about.overflowMethod = Label.Overflow.resizeHeight
    self.about.spacingY = 8
    self.about:SetDimensions(432, 28)
    look.sprite(panel, "card", 664, -392, 432, 240)
    self.bars = {}
    for i, attribute in ipairs(attributes) do
        local y = -320 - (i - 1) * 72
        makeSprite(panel, attribute[3], 488, y, 40, 40, 5)
        look.write(panel, attribute[2], 524, y + 14, 16, look.faint)
        local bar = UICreate.createProgressBar(panel, look.atlas, "bar_back", look.atlas, attribute[4], 636, y - 14, 224, 20)
        bar:setBarOffset(4, 4)
        bar:setProLightShow(false)
        bar:setMaxValue(attribute[5])
        bar:setDepth(5)
        self.bars[i] = {bar = bar, number = look.write(panel, "", 776, y - 14, 20)}
    end
    self.taps = MsgUtil.addEventListener("UICAMERA_CLICK", self, self.onTap)
end

--- Shows the hero with this id from "tb_hero".
function window:show(id)
    for i, each in ipairs(heroIds) do
        if each == id then return self:choose(i) end
    end
    self:choose(1)
end

function window:choose(number)
    self.number = (number - 1) % #heroIds + 1
    local id = heroIds[self.number]
    local hero = heroes[id]
    self.ribbon.text, self.craft.text, self.about.text = hero.name, self.crafts[hero.carrer], hero.about
    for i, attribute in ipairs(attributes) do
        self.bars[i].bar:setValue(hero[attribute[1]])
        self.bars[i].number.text = tostring(hero[attribute[1]])
    end
    local record = FightHeroData()
    record.objId, record.kind, record.hp, record.isShowName = id * 100 + 1, 5, 1, false
    self.gesture = 1
    self.hero:init(record, Vector3(0, 180, 0), 160)
    self.hero:setAction(gestures[1])
end

--- Called after a tap anywhere on the screen, but not after a finger has turned the hero.
function window:onTap()
    local tapped = GlobalVar.uiCam2D:objectAt(engine.Input.getInstance().pointer)
    if not tapped or tapped.name ~= "rotBg" then return end
    self.gesture = self.gesture % #gestures + 1
    self.hero:setAction(gestures[self.gesture])
end

function window:clear()
    MsgUtil.removeEventListener("UICAMERA_CLICK", self.taps)
    self.hero:dispose()
end

return window
