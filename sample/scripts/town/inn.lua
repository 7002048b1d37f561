-- The window of the inn. A player who has heard all rumours there gets the key to the star tower.

local functions = require "town.functions"
local look = require "look"
local room = require "town.room"

local inn = room("Lua_InnWindow", {title = "歪壶客栈", icon = "inn", words = "“坐，靠火边坐。茶是热的，话是新的。”"})

local talks = {
    {speaker = "磨坊主", icon = "bread", text = "昨晚风车自己转了整整一夜。\n今早一看，磨出来的不是面粉，是一小堆会发光的沙子。\n我把它撒在门口，现在连猫都绕着走。"},
    {speaker = "赶车人", icon = "coin", text = "山那边的旧桥又有人收过路费了。\n嗓门很大，个子也大，可是收的是……故事。\n我讲了个笑话，他笑得桥都在晃，让我过了两次。"},
    {speaker = "点灯人", icon = "lantern", text = "大灯塔的火今晚偏蓝，你们看见没有？\n老人说，火一发蓝，就有星星想下来坐坐。\n可惜观星塔黑着，它们找不到门。"},
    {speaker = "老板娘", icon = "inn", text = "说到观星塔——占星人走的时候，把钥匙押在我这儿换了三碗汤。\n汤早喝完了，钥匙还挂在壶嘴上。\n你要是顺路，就替我把那座塔点亮吧。", hasKey = true}
}
local talkIndex = 1  -- the number of the rumour that is shown

function inn:furnish()
    look.sprite(self.panel, "card", 456, -292, 848, 296)
    self.icon = self:draw(self.panel, "inn", 104, -220, 72)
    self.speaker = look.write(self.panel, "", 168, -204, 26)
    self.progressLabel = look.write(self.panel, "", 168, -240, 16, look.faint)
    self.text = look.write(self.panel, "", 64, -288, 20)
    self.text.pivot = Widget.Pivot.upperLeft
    self.text.overflowMethod = Label.Overflow.resizeFreely
    self.text.spacingY = 12
    self.previousButton = look.button(self.panel, "刚才说什么？", 160, -504, 256)
    self.previousButton:addClickFuntion(self, function() self:showTalk(talkIndex - 1) end)
    self.nextButton = look.button(self.panel, "", 720, -504, 320, "gold")
    self.nextButton:addClickFuntion(self, self.onNext)
    self:showTalk(talkIndex)
end

function inn:showTalk(number)
    talkIndex = math.max(math.min(number, #talks), 1)
    local talk = talks[talkIndex]
    self.speaker.text, self.text.text = talk.speaker, talk.text
    self.icon:setAltas("town", talk.icon)
    self.progressLabel.text = ("今晚的第 %d 个传闻，共 %d 个"):format(talkIndex, #talks)
    self.previousButton:setBtnEnable(talkIndex > 1)
    local canTakeKey = talk.hasKey and not functions.reached[functions.stars]
    self.nextButton.label = canTakeKey and "带上钥匙" or talk.hasKey and "再听一遍" or "后来呢？"
end

function inn:onNext()
    if not talks[talkIndex].hasKey then return self:showTalk(talkIndex + 1) end
    if functions.reached[functions.stars] then return self:showTalk(1) end
    functions.open(functions.stars)
    self:close()
end

--- Called when the player has logged out.
function inn.startAnew() talkIndex = 1 end

return inn
