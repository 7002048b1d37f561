-- The window of the inn. A player who has heard all rumours there gets the key to the star tower.

local features = require "town.functions"
local look = require "look"
local createPanelWindow = require "town.room"

local inn = createPanelWindow("Lua_InnWindow", {title = "歪壶客栈", icon = "inn", greeting = "“坐，靠火边坐。茶是热的，话是新的。”"})

local rumours = {
    {speaker = "磨坊主", icon = "bread", text = "昨晚风车自己转了整整一夜。\n今早一看，磨出来的不是面粉，是一小堆会发光的沙子。\n我把它撒在门口，现在连猫都绕着走。"},
    {speaker = "赶车人", icon = "coin", text = "山那边的旧桥又有人收过路费了。\n嗓门很大，个子也大，可是收的是……故事。\n我讲了个笑话，他笑得桥都在晃，让我过了两次。"},
    {speaker = "点灯人", icon = "lantern", text = "大灯塔的火今晚偏蓝，你们看见没有？\n老人说，火一发蓝，就有星星想下来坐坐。\n可惜观星塔黑着，它们找不到门。"},
    {speaker = "老板娘", icon = "inn", text = "说到观星塔——占星人走的时候，把钥匙押在我这儿换了三碗汤。\n汤早喝完了，钥匙还挂在壶嘴上。\n你要是顺路，就替我把那座塔点亮吧。", hasKey = true}
}
local rumourIndex = 1  -- the rumour that is shown

function inn:buildPanel()
    look.createSprite(self.panel, "card", 456, -292, 848, 296)
    self.speakerIcon = self:createIcon(self.panel, "inn", 104, -220, 72)
    self.speakerLabel = look.createLabel(self.panel, "", 168, -204, 26)
    self.progressLabel = look.createLabel(self.panel, "", 168, -240, 16, look.faintColour)
    self.rumourLabel = look.createLabel(self.panel, "", 64, -288, 20)
    self.rumourLabel.pivot = Widget.Pivot.upperLeft
    self.rumourLabel.overflowMethod = Label.Overflow.resizeFreely
    self.rumourLabel.spacingY = 12
    self.previousButton = look.createButton(self.panel, "刚才说什么？", 160, -504, 256)
    self.previousButton:addClickFuntion(self, function() self:showRumour(rumourIndex - 1) end)
    self.nextButton = look.createButton(self.panel, "", 720, -504, 320, "gold")
    self.nextButton:addClickFuntion(self, self.onNext)
    self:showRumour(rumourIndex)
end

function inn:showRumour(index)
    rumourIndex = math.max(math.min(index, #rumours), 1)
    local rumour = rumours[rumourIndex]
    self.speakerLabel.text, self.rumourLabel.text = rumour.speaker, rumour.text
    self.speakerIcon:setAltas("town", rumour.icon)
    self.progressLabel.text = ("今晚的第 %d 个传闻，共 %d 个"):format(rumourIndex, #rumours)
    self.previousButton:setBtnEnable(rumourIndex > 1)
    local canTakeKey = rumour.hasKey and not features.isUnlocked[features.starTowerId]
    self.nextButton.label = canTakeKey and "带上钥匙" or rumour.hasKey and "再听一遍" or "后来呢？"
end

function inn:onNext()
    if not rumours[rumourIndex].hasKey then return self:showRumour(rumourIndex + 1) end
    if features.isUnlocked[features.starTowerId] then return self:showRumour(1) end
    features.unlock(features.starTowerId)
    self:close()
end

--- Called when the player has logged out.
function inn.reset() rumourIndex = 1 end

return inn
