-- Stories: heroes talk in the plot window, and the player taps for the next line. All that happens is a timeline,
-- written in story/plays; its clips find the parts of this window by name, see client/story/TimeLineUtil.h.
-- `plot:open "opening"` tells story/plays/opening.txt, which comes after the first login of a new role. It comes again if
-- the connection was lost, but not if the player has skipped it.

local look = require "look"
local ask = require "question"
local evening = require "evening"
local messages = require "messages"
local sequence = require "sequence"
local heroes = require "tables.tb_hero"

local town = 10104
local atlas = "plot"
local paused = 2                  -- a state of the timeline
local reach = 24                  -- how far the screen may shake without showing its edge
local paces = {1, 2, 4}           -- of lines that go on by themselves
local voices = {["100101"] = "voice_alma", ["100201"] = "voice_brock", ["100301"] = "voice_fennel"}

local plot = require "window" "Lua_PlotWindow"
plot.showBlackMask = false
plot.neverHide = true  -- the question whether to skip it stands in front of it

local function story() return TimeLineUtil.getInstance() end

local function sprite(parent, name, x, y, width, height, depth)
    local made = UICreate.createUIAtlasImage(parent, atlas, name, x, y, width, height)
    made:setDepth(depth)
    return made
end

--- Makes a sprite that covers the whole screen. It is hidden until a clip shows it.
function plot:cover(name, depth)
    local made = sprite(self.content, name, 0, 0, 0, 0, depth)
    made.widget.object.shown = false
    self.covers[#self.covers + 1] = made
    return made
end

local settle = plot.settle
function plot:settle()
    settle(self)
    for _, cover in ipairs(self.covers) do
        cover:SetDimensions(MainWinDefine.V_width + 2 * reach, MainWinDefine.V_height + 2 * reach)
    end
end

local function write(parent, x, y, width, depth)
    local label = UICreate.createLabel(parent, "", x, y, width, 36, 26)
    label.pivot = Widget.Pivot.upperLeft
    label.overflowMethod = Label.Overflow.resizeHeight
    label.spacingY = 10
    label.colorStr = look.letters
    label:setDepth(depth)
    return label
end

local function hidden(parent, x, y)
    local object = UICreate.createHolon(parent, x, y)
    object.shown = false
    return object
end

plot.atlases = {atlas}
local usual = plot.getPreLoadList
function plot:getPreLoadList()
    local list = usual(self)
    for _, effect in ipairs {"gui_juqing_2", "gui_juqing_3"} do
        list[#list + 1] = {type = LoadFileType.MOTOR3D, resName = "/effects/scsEffects/" .. effect}
    end
    for _, picture in ipairs {
        "lihui_100101.png", "lihui_100201.png", "lihui_100301.png", "ui_plot_10001_bg.jpg", "ui_plot_10002_bg.jpg"
    } do
        list[#list + 1] = {type = LoadFileType.IMG, resName = "/images/plot/" .. picture}
    end
    return list
end

--- Depths: the background, heroes at 3 to 5, what hits them up to 14, words, flashes, buttons.
function plot:build()
    self.parts, self.covers = {}, {}
    self.below = self:corner(0, -1)
    local field = sprite(self.content, "white", 0, 0, 4000, 4000, -5)
    field.alpha, field.clickScale, field.clickSound = 0.01, false, ""
    field:addClickFuntion(self, self.onTap)

    self.backdrop = hidden(self.content)
    self.backdrop.transform.localScale = Vector3(1.05, 1.05, 1)
    self:sway(ScaleTween.begin(self.backdrop, 20, Vector3(1.12, 1.12, 1)))  -- as if one came nearer
    self.picture = UICreate.createImage(self.backdrop, "", 0, 0, 0, 0)
    self.parts.winBg = self.picture.widget.object
    self.parts.heroImgObj = UICreate.createHolon(self.below)
    self.parts.effectObj = UICreate.createHolon(self.content)
    self.parts.hitedBg = self:cover("hurt", 15).widget.object
    self:buildWords()
    self:buildGuide()
    self.parts.blackBg = self:cover("black", 38).widget.object
    self.parts.whiteBg = self:cover("white", 39).widget.object

    local corner = self:corner(1, 1)
    self.skip = look.button(corner, "跳过", 528, 288, 128, "tab")
    self.skip:setDepth(50)
    self.skip:addClickFuntion(self, self.askToSkip)
    self.auto = look.button(corner, "自动", 392, 288, 128, "tab")
    self.auto:setDepth(50)
    self.auto:addClickFuntion(self, self.nextPace)
    self:setPace(0)
end

--- Three lines have room in the box. The name is as wide as it must be.
function plot:buildWords()
    self.words = hidden(self.below)  -- a track of the timeline shows it for as long as there is a line
    local up = hidden(self.words)
    local told, said = hidden(up), hidden(up)
    for _, place in ipairs {told, said} do
        sprite(place, "night", 0, -236, 4000, 296, 16)
    end
    look.sprite(said, "panel", 0, -258, 840, 160, 20)
    self.plate = sprite(said, "name", -392, -170, 160, 48, 22)
    self.plate.pivot = Widget.Pivot.left
    self.speaker = look.write(said, "", -372, -169, 20, look.gold)
    self.speaker.overflowMethod = Label.Overflow.resizeFreely
    self.speaker:setDepth(24)
    self.tale, self.speech = UICreate.createHolon(told), UICreate.createHolon(self:frame(said))
    local parts = self.parts
    parts.upObject, parts.sceneObj, parts.dialogueObj = up, told, said
    parts.contentLbl = write(self.speech, 0, 0, 752, 24).widget.object
    parts.sceneDesLbl = write(self.tale, 0, 0, 752, 24).widget.object
    parts.nameLbl = self.speaker.widget.object
    self.measure = write(told, 0, 2000, 752, 24)
    self.waits = hidden(self.words, 388, -314)
    look.sprite(self.waits, "next", 0, 0, 32, 32, 26)
    self:sway(PositionTween.begin(self.waits, 0.5, Vector3(396, -314, 0)))
end

--- What is longer than three lines moves up, and its beginning goes out of sight.
function plot:frame(parent)
    local frame = UICreate.createHolon(parent)
    local panel = frame:add "Panel"
    panel.clipping = DrawCall.Clipping.soft
    panel.clipSoftness = Vector2(0, 4)
    panel.clipRegion = Vector4(0, -268, 764, 116)
    return frame
end

--- Builds a button at the place of the one with which heroes set out from the town every evening.
function plot:buildGuide()
    local corner = self:corner(-1, 1)
    self.button = hidden(corner)
    sprite(self.button, "light", -380, -92, 460, 200, 26)
    local go = look.button(self.button, heroes[1001].name .. " 出发", -380, -92, 320, "gold")
    go:setDepth(30)
    go:addClickFuntion(self, self.setOut)
    local hand = UICreate.createHolon(self.button, -264, -160)
    sprite(hand, "hand", 0, 0, 96, 108, 36)
    self:sway(PositionTween.begin(hand, 0.45, Vector3(-252, -172, 0)))

    local guide, parts = hidden(corner), self.parts
    parts.heroGuideObj = guide
    parts.guideLblBg = sprite(guide, "bubble", 0, 0, 0, 0, 28).widget.object
    parts.guideLbl = write(guide, 0, 0, 320, 30).widget.object
    parts.headBg = sprite(guide, "light", 0, 0, 160, 160, 27).widget.object
    parts.headIcon2 = sprite(guide, "ui_plot_maikef", 0, 0, 0, 0, 30).widget.object
    local below = UICreate.createHolon(guide, 20, -8)
    parts.headNameBg = sprite(below, "name", 0, 0, 96, 32, 32).widget.object
    local name = look.title(below, "", 0, 0, look.letters)
    name.fontSize = 16
    name:setDepth(34)
    parts.headNameLbl = name.widget.object
end

--- Lets a tween go back and forth without end.
function plot:sway(tween)
    tween.style = WidgetTween.Style.pingPong
    tween.ease = 4  -- inOutSine
end

-- The story.

function plot:show(name)
    self.play = name
    plot.showEvening(false)
    local util = story()
    util:Init()
    for name, object in pairs(self.parts) do util:SetComponents(name, object) end
    self.listeners = {}
    self:listen("Polt_Playable_LoadComplete", self.onLoaded)
    self:listen("Polt_Playable_PlayEnd", self.onEnd)
    self:listen("PLOT_CONTENT_UPDATE", self.onWords)
    self:listen("PLOTWINDOW_BG_LOADED", self.onBackground)
    util:ChangePlayable(name)
    self:eachFrame(self.watch)
    sequence:close()
end

function plot:listen(event, handler)
    self.listeners[event] = MsgUtil.addEventListener(event, self, handler)
end

function plot:onLoaded()
    self.isTold = true
    for _, track in ipairs {"backdrop", "words", "button"} do story():SetBinding(track, self[track]) end
    story():Play()
end

--- Shows a mark when the story waits for a tap.
function plot:watch()
    if self.button.shown and not self.hasGuide then
        self.hasGuide = true
        self:setPace(0)  -- the story waits until the player presses the button
    end
    self.waits.shown = story().playState == paused and self.pace == 0
end

--- A tap shows the whole line at once, or leads to the next one. Where there is a button, only that leads on.
function plot:onTap()
    if story().playState ~= paused or not self.button.shown then self:goOn() end
end

function plot:goOn()
    if story().playState == paused then story():Resume() else story():SkipTimeLine() end
end

--- The button also works while the text beside it is still being typed.
function plot:setOut()
    if story().playState ~= paused then story():SkipTimeLine() end
    story():Resume()
end

--- With 0 each line waits for the player, otherwise they go on by themselves.
function plot:setPace(number)
    self.pace = number
    story().autoNext, story().speed = number > 0, paces[number] or 1
    self.auto.label = number > 0 and "自动 × " .. paces[number] or "自动"
    self.auto:setStyle(look.styles[number > 0 and "chosen" or "tab"])
    if number > 0 and story().playState == paused then story():Resume() end
end

function plot:nextPace() self:setPace((self.pace + 1) % (#paces + 1)) end

--- Called with "100101&Alma&Who is there?" for a new line. A text without a speaker stands in the middle.
function plot:onWords(words)
    local id, text = words:match "^(.-)&.-&(.*)"
    self.plate:SetDimensions(self.speaker.printedSize.x + 40, 48)
    self.measure.text = text
    -- The core has put both labels at a place that depends on the height of the screen. Moving their parents makes up
    -- for that.
    local up = MainWinDefine.V_height / 2 - 360
    self.tale.transform.localPosition = Vector3(315 - self.measure.printedSize.x / 2, 24 + up, 0)
    self.speech.transform.localPosition = Vector3(-62, 46 + up, 0)
    if voices[id] then LuaUtil.playMusic(voices[id]) end
end

function plot:onBackground(path)
    LuaUtil.playMusic(path:find "10002" and "mountain_wakes" or "road_at_night")
end

--- The story stops while the player is asked.
function plot:askToSkip()
    self.heldPace = self.heldPace or self.pace
    self:setPace(0)
    ask {
        text = "要跳过这段故事吗？", yes = "跳过", no = "接着听",
        onYes = function() if self.isBuilt then self:finish(true) end end,
        onNo = function()
            if self.isBuilt then self:setPace(self.heldPace) end
            self.heldPace = nil
        end
    }
end

plot.onBackKey = plot.askToSkip

--- The end of the story leads into the first fight. A story that couldn't be loaded is told another evening.
function plot:onEnd()
    if not self.hasGuide then return self:finish(self.isTold) end
    plot.remember ""
    plot.showEvening(true)  -- still hidden by the dark, until the way to the fight begins
    evening.onSetOut()
    local night = sprite(self.content, "white", 0, 0, 4000, 4000, 60)
    Tween.number(1, 0.06, 1.5, function(light)
        if self.isBuilt then night.color = Colour(light, light, light, 1) end
    end)
    -- The window stays until the server has answered and the loading screen is there.
    local begun
    Tween.number(0, 5, 5, function(now)
        if not self.isBuilt then return end
        if not begun and FightPlayManager.instance.isInFight then begun = now end
        if begun and now > begun + 1.5 then self:finish(true) end
    end).onEnd = function()
        if self.isBuilt then self:finish(true) end
    end
end

function plot:finish(isHeard)
    if isHeard and self.play == "opening" then plot.remember "" end
    self:close()
    if not FightPlayManager.instance.isInFight then ThingUtil.instance:initSceneSound(town) end
end

--- Called when the window is closed, also because the player logs out or loses the connection.
function plot:clear()
    for event, listener in pairs(self.listeners or {}) do MsgUtil.removeEventListener(event, listener) end
    story():dispose()
    plot.showEvening(true)
end

-- When the story is told.

local listener = {classname = "Plot"}

--- Stores which role hasn't heard the opening yet.
function plot.remember(role) engine.StoredSettings.getInstance():setString("opening", role) end

function listener:onRoleMade(packet)
    if packet.errno ~= 0 then return end
    plot.remember(tostring(int64(messages.decode(packet.id, packet.data).role_id)))
end

--- Hides the town, which would show for a moment as it is every evening. Returns a function that shows it slowly.
local function darken(window)
    local place = UICreate.createHolon(window.windowObj)
    place:add "Panel"
    local night = look.sprite(place, "panel", 0, 0, 4000, 4000)
    night.color = Colour(0, 0, 0, 1)
    return function()
        local light = Tween.number(1, 0, 0.8, function(alpha)
            if window.isBuilt then night.color = Colour(0, 0, 0, alpha) end
        end)
        light.ease = "inCubic"
        light.onEnd = function()
            if window.isBuilt then place.shown = false end
        end
    end
end

--- Called when the town is loaded. The opening begins with a flight over it. When the town is loaded again after a lost
--- connection, flight and story just go on.
function listener:onTown()
    local role = engine.StoredSettings.getInstance():getString "opening"
    local function isOpen(window) return window.latest and window.latest.isBuilt end
    if isOpen(sequence) or isOpen(plot) or DataCenter.isBootSkipped or role ~= tostring(GlobalVar.roleId) then return end
    plot.showEvening(false)
    local window = evening.latest
    local lighten = window and window.isBuilt and darken(window)
    sequence.play(1, function() plot:open "opening" end, plot:getPreLoadList(), lighten)
end

--- Shows or hides the usual screen of the town, which is open behind the story.
function plot.showEvening(isShown)
    local window = evening.latest
    if window and window.isBuilt then window.content.shown = isShown end
    PlayerData.getInstance().uiShowState = isShown and 1 or 0  -- names and signs
    ThingUtil.instance:updateNameState(town)
end

function plot.start()
    LuaUtil.addLuaMsg(50100003, listener, listener.onRoleMade, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", listener, listener.onTown)
end

return plot
