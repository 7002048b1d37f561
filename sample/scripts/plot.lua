-- The story window, in which heroes tell a story and the player taps for the next line. Each story is a
-- timeline, which is made from a text in story/plays. The timeline finds the controls of this window by their
-- names, see client/story/TimeLineUtil.h.
--
-- `plot:open "opening"` plays story/plays/opening.txt. A new role sees this story after each login, until the
-- player has reached its end or skipped it.

local look = require "look"
local ask = require "question"
local evening = require "evening"
local messages = require "messages"
local sequence = require "sequence"
local heroes = require "tables.tb_hero"

local town = 10104
local atlas = "plot"
local paused = 2              -- a value of TimeLineUtil.playState
local shakeMargin = 24        -- how far sprites extend beyond the screen, so that no gap appears when it shakes
local autoSpeeds = {1, 2, 4}  -- speeds at which the story continues without taps
local voices = {["100101"] = "voice_alma", ["100201"] = "voice_brock", ["100301"] = "voice_fennel"}

local plot = require "window" "Lua_PlotWindow"
plot.showBlackMask = false
plot.neverHide = true  -- message boxes above this window must not hide it

local function story() return TimeLineUtil.getInstance() end

local function makeSprite(parent, name, x, y, width, height, depth)
    local image = UICreate.createUIAtlasImage(parent, atlas, name, x, y, width, height)
    image:setDepth(depth)
    return image
end

--- Creates a sprite that covers the whole screen. It is hidden until the timeline shows it.
function plot:createCover(name, depth)
    local image = makeSprite(self.content, name, 0, 0, 0, 0, depth)
    image.widget.object.shown = false
    self.covers[#self.covers + 1] = image
    return image
end

local baseSettle = plot.settle
function plot:settle()
    baseSettle(self)
    for _, cover in ipairs(self.covers) do
        cover:SetDimensions(MainWinDefine.V_width + 2 * shakeMargin, MainWinDefine.V_height + 2 * shakeMargin)
    end
end

local function makeLabel(parent, x, y, width, depth)
    local label = UICreate.createLabel(parent, "", x, y, width, 36, 26)
    label.pivot = Widget.Pivot.upperLeft
    label.overflowMethod = Label.Overflow.resizeHeight
    label.spacingY = 10
    label.colorStr = look.letters
    label:setDepth(depth)
    return label
end

local function makeHidden(parent, x, y)
    local object = UICreate.createHolon(parent, x, y)
    object.shown = false
    return object
end

plot.atlases = {atlas}
local baseGetPreLoadList = plot.getPreLoadList
function plot:getPreLoadList()
    local list = baseGetPreLoadList(self)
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

--- Creates the controls. Their depths, from back to front: the background, the heroes (3 to 5), the effects
--- in front of them (up to 14), the dialogue, flashes of the whole screen, and the buttons.
function plot:build()
    self.parts, self.covers = {}, {}
    self.bottomEdge = self:corner(0, -1)
    local touchArea = makeSprite(self.content, "white", 0, 0, 4000, 4000, -5)
    touchArea.alpha, touchArea.clickScale, touchArea.clickSound = 0.01, false, ""
    touchArea:addClickFuntion(self, self.onTap)

    self.backdrop = makeHidden(self.content)
    self.backdrop.transform.localScale = Vector3(1.05, 1.05, 1)
    -- The background grows slowly, as if the camera moved forward.
    self:repeatTween(ScaleTween.begin(self.backdrop, 20, Vector3(1.12, 1.12, 1)))
    self.picture = UICreate.createImage(self.backdrop, "", 0, 0, 0, 0)
    self.parts.winBg = self.picture.widget.object
    self.parts.heroImgObj = UICreate.createHolon(self.bottomEdge)
    self.parts.effectObj = UICreate.createHolon(self.content)
    self.parts.hitedBg = self:createCover("hurt", 15).widget.object
    self:buildWords()
    self:buildGuide()
    self.parts.blackBg = self:createCover("black", 38).widget.object
    self.parts.whiteBg = self:createCover("white", 39).widget.object

    local corner = self:corner(1, 1)
    self.skip = look.button(corner, "跳过", 528, 288, 128, "tab")
    self.skip:setDepth(50)
    self.skip:addClickFuntion(self, self.askToSkip)
    self.auto = look.button(corner, "自动", 392, 288, 128, "tab")
    self.auto:setDepth(50)
    self.auto:addClickFuntion(self, self.nextPace)
    self:setPace(0)
end

--- Creates the dialogue box, which has room for three lines, and the plate with the speaker's name.
function plot:buildWords()
    self.words = makeHidden(self.bottomEdge)  -- the timeline shows this object during each line of the dialogue
    local upObject = makeHidden(self.words)
    local narration, dialogue = makeHidden(upObject), makeHidden(upObject)
    for _, place in ipairs {narration, dialogue} do
        makeSprite(place, "night", 0, -236, 4000, 296, 16)
    end
    look.sprite(dialogue, "panel", 0, -258, 840, 160, 20)
    self.plate = makeSprite(dialogue, "name", -392, -170, 160, 48, 22)
    self.plate.pivot = Widget.Pivot.left
    self.speaker = look.write(dialogue, "", -372, -169, 20, look.gold)
    self.speaker.overflowMethod = Label.Overflow.resizeFreely
    self.speaker:setDepth(24)
    self.narrationParent, self.dialogueParent =
        UICreate.createHolon(narration), UICreate.createHolon(self:createTextFrame(dialogue))
    local parts = self.parts
    parts.upObject, parts.sceneObj, parts.dialogueObj = upObject, narration, dialogue
    parts.contentLbl = makeLabel(self.dialogueParent, 0, 0, 752, 24).widget.object
    parts.sceneDesLbl = makeLabel(self.narrationParent, 0, 0, 752, 24).widget.object
    parts.nameLbl = self.speaker.widget.object
    self.measure = makeLabel(narration, 0, 2000, 752, 24)
    self.tapMark = makeHidden(self.words, 388, -314)
    look.sprite(self.tapMark, "next", 0, 0, 32, 32, 26)
    self:repeatTween(PositionTween.begin(self.tapMark, 0.5, Vector3(396, -314, 0)))
end

--- Creates a frame for the text. A text of more than three lines moves up, and the frame hides its beginning.
function plot:createTextFrame(parent)
    local frame = UICreate.createHolon(parent)
    local panel = frame:add "Panel"
    panel.clipping = DrawCall.Clipping.soft
    panel.clipSoftness = Vector2(0, 4)
    panel.clipRegion = Vector4(0, -268, 764, 116)
    return frame
end

--- Creates the button with which the opening story ends, and the guide who explains it.
function plot:buildGuide()
    local corner = self:corner(-1, 1)
    self.button = makeHidden(corner)
    makeSprite(self.button, "light", -380, -92, 460, 200, 26)
    local goButton = look.button(self.button, heroes[1001].name .. " 出发", -380, -92, 320, "gold")
    goButton:setDepth(30)
    goButton:addClickFuntion(self, self.setOut)
    local hand = UICreate.createHolon(self.button, -264, -160)
    makeSprite(hand, "hand", 0, 0, 96, 108, 36)
    self:repeatTween(PositionTween.begin(hand, 0.45, Vector3(-252, -172, 0)))

    local guide, parts = makeHidden(corner), self.parts
    parts.heroGuideObj = guide
    parts.guideLblBg = makeSprite(guide, "bubble", 0, 0, 0, 0, 28).widget.object
    parts.guideLbl = makeLabel(guide, 0, 0, 320, 30).widget.object
    parts.headBg = makeSprite(guide, "light", 0, 0, 160, 160, 27).widget.object
    parts.headIcon2 = makeSprite(guide, "ui_plot_maikef", 0, 0, 0, 0, 30).widget.object
    local namePlate = UICreate.createHolon(guide, 20, -8)
    parts.headNameBg = makeSprite(namePlate, "name", 0, 0, 96, 32, 32).widget.object
    local name = look.title(namePlate, "", 0, 0, look.letters)
    name.fontSize = 16
    name:setDepth(34)
    parts.headNameLbl = name.widget.object
end

--- Repeats a tween back and forth without end.
function plot:repeatTween(tween)
    tween.style = WidgetTween.Style.pingPong
    tween.ease = 4  -- inOutSine: slow at both ends
end

-- Playing the story.

function plot:show(name)
    self.storyName = name
    plot.showTownScreen(false)
    local timeline = story()
    timeline:Init()
    for name, object in pairs(self.parts) do timeline:SetComponents(name, object) end
    self.listeners = {}
    self:listen("Polt_Playable_LoadComplete", self.onLoaded)
    self:listen("Polt_Playable_PlayEnd", self.onEnd)
    self:listen("PLOT_CONTENT_UPDATE", self.onWords)
    self:listen("PLOTWINDOW_BG_LOADED", self.onBackground)
    timeline:ChangePlayable(name)
    self:eachFrame(self.updateTapMark)
    sequence:close()
end

function plot:listen(event, handler)
    self.listeners[event] = MsgUtil.addEventListener(event, self, handler)
end

function plot:onLoaded()
    self.isLoaded = true
    for _, track in ipairs {"backdrop", "words", "button"} do story():SetBinding(track, self[track]) end
    story():Play()
end

--- Called in each frame. Shows a mark while the story waits for a tap.
function plot:updateTapMark()
    if self.button.shown and not self.hasGuide then
        self.hasGuide = true
        self:setPace(0)  -- the story waits until the player presses the button
    end
    self.tapMark.shown = story().playState == paused and self.pace == 0
end

--- Called when the player taps on the screen. The first tap shows the whole line at once, the next one
--- continues the story. If the button is shown, only the button continues it.
function plot:onTap()
    if story().playState ~= paused or not self.button.shown then self:continueStory() end
end

function plot:continueStory()
    if story().playState == paused then story():Resume() else story():SkipTimeLine() end
end

--- Called for the button of buildGuide(), which also works before the whole text beside it is visible.
function plot:setOut()
    if story().playState ~= paused then story():SkipTimeLine() end
    story():Resume()
end

--- With 0, the story waits for a tap after each line. Otherwise it continues by itself, at the speed with
--- this index in `autoSpeeds`.
function plot:setPace(number)
    self.pace = number
    story().autoNext, story().speed = number > 0, autoSpeeds[number] or 1
    self.auto.label = number > 0 and "自动 × " .. autoSpeeds[number] or "自动"
    self.auto:setStyle(look.styles[number > 0 and "chosen" or "tab"])
    if number > 0 and story().playState == paused then story():Resume() end
end

function plot:nextPace() self:setPace((self.pace + 1) % (#autoSpeeds + 1)) end

--- Called for each new line, with a text like "100101&Alma&Who is there?". A line without a speaker is shown
--- in the middle of the screen.
function plot:onWords(words)
    local id, text = words:match "^(.-)&.-&(.*)"
    self.plate:SetDimensions(self.speaker.printedSize.x + 40, 48)
    self.measure.text = text
    -- On taller screens, the C++ code places the text lower. `offset` compensates for that.
    local offset = MainWinDefine.V_height / 2 - 360
    self.narrationParent.transform.localPosition = Vector3(315 - self.measure.printedSize.x / 2, 24 + offset, 0)
    self.dialogueParent.transform.localPosition = Vector3(-62, 46 + offset, 0)
    if voices[id] then LuaUtil.playMusic(voices[id]) end
end

function plot:onBackground(path)
    LuaUtil.playMusic(path:find "10002" and "mountain_wakes" or "road_at_night")
end

--- Pauses the story, and asks the player whether to skip it.
function plot:askToSkip()
    self.paceBeforeQuestion = self.paceBeforeQuestion or self.pace
    self:setPace(0)
    ask {
        text = "要跳过这段故事吗？", yes = "跳过", no = "接着听",
        onYes = function() if self.isBuilt then self:finish(true) end end,
        onNo = function()
            if self.isBuilt then self:setPace(self.paceBeforeQuestion) end
            self.paceBeforeQuestion = nil
        end
    }
end

plot.onBackKey = plot.askToSkip

--- Called at the end of the story. The opening story leads to the first fight. If the story couldn't be
--- loaded, it is played at the next login.
function plot:onEnd()
    if not self.hasGuide then return self:finish(self.isLoaded) end
    plot.storeNewRole ""
    plot.showTownScreen(true)  -- not visible yet, because the sprite `darkness` covers the screen
    evening.onSetOut()
    local darkness = makeSprite(self.content, "white", 0, 0, 4000, 4000, 60)
    Tween.number(1, 0.06, 1.5, function(brightness)
        if self.isBuilt then darkness.color = Colour(brightness, brightness, brightness, 1) end
    end)
    -- Closes this window 1.5 seconds after the server has sent the fight. By then, the loading screen of the
    -- fight covers the town. After 5 seconds, the window closes in any case.
    local fightStart
    Tween.number(0, 5, 5, function(now)
        if not self.isBuilt then return end
        if not fightStart and FightPlayManager.instance.isInFight then fightStart = now end
        if fightStart and now > fightStart + 1.5 then self:finish(true) end
    end).onEnd = function()
        if self.isBuilt then self:finish(true) end
    end
end

function plot:finish(isDone)
    if isDone and self.storyName == "opening" then plot.storeNewRole "" end
    self:close()
    if not FightPlayManager.instance.isInFight then ThingUtil.instance:initSceneSound(town) end
end

--- Called when the window is closed, also if the player logs out or loses the connection.
function plot:clear()
    for event, listener in pairs(self.listeners or {}) do MsgUtil.removeEventListener(event, listener) end
    story():dispose()
    plot.showTownScreen(true)
end

-- Starting the opening story.

local listener = {classname = "Plot"}

--- Stores the id of the role that hasn't seen the opening story yet, or "" if there is none.
function plot.storeNewRole(role) engine.StoredSettings.getInstance():setString("opening", role) end

function listener:onRoleMade(packet)
    if packet.errno ~= 0 then return end
    plot.storeNewRole(tostring(int64(messages.decode(packet.id, packet.data).role_id)))
end

--- Covers the town with black. Otherwise the player would see it for a moment before the opening begins.
--- Returns a function that makes the black fade away.
local function coverTown(window)
    local parent = UICreate.createHolon(window.windowObj)
    parent:add "Panel"
    local darkness = look.sprite(parent, "panel", 0, 0, 4000, 4000)
    darkness.color = Colour(0, 0, 0, 1)
    return function()
        local fadeOut = Tween.number(1, 0, 0.8, function(alpha)
            if window.isBuilt then darkness.color = Colour(0, 0, 0, alpha) end
        end)
        fadeOut.ease = "inCubic"
        fadeOut.onEnd = function()
            if window.isBuilt then parent.shown = false end
        end
    end
end

--- Called when the town is loaded. For a new role, starts the opening: a flight over the town, and then the
--- story. If the town is loaded again after a lost connection, an opening that has already begun continues.
function listener:onTown()
    local role = engine.StoredSettings.getInstance():getString "opening"
    local function isOpen(window) return window.latest and window.latest.isBuilt end
    if isOpen(sequence) or isOpen(plot) or DataCenter.isBootSkipped or role ~= tostring(GlobalVar.roleId) then return end
    plot.showTownScreen(false)
    local window = evening.latest
    local uncoverTown = window and window.isBuilt and coverTown(window)
    sequence.play(1, function() plot:open "opening" end, plot:getPreLoadList(), uncoverTown)
end

--- Shows or hides the town's own screen, which stays open behind the story.
function plot.showTownScreen(isShown)
    local window = evening.latest
    if window and window.isBuilt then window.content.shown = isShown end
    -- With 1, the names of people and the signs of buildings are shown, too.
    PlayerData.getInstance().uiShowState = isShown and 1 or 0
    ThingUtil.instance:updateNameState(town)
end

function plot.start()
    LuaUtil.addLuaMsg(50100003, listener, listener.onRoleMade, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", listener, listener.onTown)
end

return plot
