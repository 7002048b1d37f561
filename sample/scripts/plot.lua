-- The story window, in which heroes tell a story and the player taps for the next line. Each story is a
-- timeline, which is made from a text in story/plays. The timeline finds the controls of this window by their
-- names, see client/story/README.md.
--
-- `plot:open "opening"` plays story/plays/opening.txt. A new role sees this story after each login, until the
-- player has reached its end or skipped it.

local look = require "look"
local ask = require "question"
local townWindow = require "evening"
local messages = require "messages"
local sequence = require "sequence"
local heroes = require "tables.tb_hero"

local townSceneId = 10104
local atlas = "plot"
local pausedState = 2         -- a value of TimeLineUtil.playState
local shakeMargin = 24        -- how far sprites extend beyond the screen, so that no gap appears when it shakes
local autoSpeeds = {1, 2, 4}  -- speeds at which the story continues without taps
--- The sounds with which heroes begin to speak, by their rows in tb_hero_clothes.
local voices = {["100101"] = "voice_alma", ["100201"] = "voice_brock", ["100301"] = "voice_fennel"}

local plot = require "window" "Lua_PlotWindow"
plot.showBlackMask = false
plot.neverHide = true  -- message boxes above this window must not hide it

local function timelineUtil() return TimeLineUtil.getInstance() end

local function makeSprite(parent, spriteName, x, y, width, height, depth)
    local sprite = UICreate.createUIAtlasImage(parent, atlas, spriteName, x, y, width, height)
    sprite:setDepth(depth)
    return sprite
end

--- Creates a sprite that covers the whole screen. It is hidden until the timeline shows it.
function plot:createCover(spriteName, depth)
    local cover = makeSprite(self.content, spriteName, 0, 0, 0, 0, depth)
    cover.widget.object.shown = false
    self.covers[#self.covers + 1] = cover
    return cover
end

local baseAdaptToScreen = plot.adaptToScreen
function plot:adaptToScreen()
    baseAdaptToScreen(self)
    for _, cover in ipairs(self.covers) do
        cover:SetDimensions(MainWinDefine.V_width + 2 * shakeMargin, MainWinDefine.V_height + 2 * shakeMargin)
    end
end

local function makeLabel(parent, x, y, width, depth)
    local label = UICreate.createLabel(parent, "", x, y, width, 36, 26)
    label.pivot = Widget.Pivot.upperLeft
    label.overflowMethod = Label.Overflow.resizeHeight
    label.spacingY = 10
    label.colorStr = look.textColour
    label:setDepth(depth)
    return label
end

local function makeHiddenObject(parent, x, y)
    local object = UICreate.createHolon(parent, x, y)
    object.shown = false
    return object
end

plot.atlases = {atlas}
local baseGetPreLoadList = plot.getPreLoadList
function plot:getPreLoadList()
    local files = baseGetPreLoadList(self)
    for _, effectName in ipairs {"gui_juqing_2", "gui_juqing_3"} do
        files[#files + 1] = {type = LoadFileType.MOTOR3D, resName = "/effects/scsEffects/" .. effectName}
    end
    for _, pictureName in ipairs {
        "lihui_100101.png", "lihui_100201.png", "lihui_100301.png", "ui_plot_10001_bg.jpg", "ui_plot_10002_bg.jpg"
    } do
        files[#files + 1] = {type = LoadFileType.IMG, resName = "/images/plot/" .. pictureName}
    end
    return files
end

--- Creates the controls. Their depths, from back to front: the background, the heroes (3 to 5), the effects
--- in front of them (up to 14), the dialogue, flashes of the whole screen, and the buttons.
---
--- `self.components` has the objects that the timeline needs, by the names that client/story/README.md explains.
function plot:build()
    self.components, self.covers = {}, {}
    self.bottomEdge = self:createAnchor(0, -1)
    local touchArea = makeSprite(self.content, "white", 0, 0, 4000, 4000, -5)
    touchArea.alpha, touchArea.clickScale, touchArea.clickSound = 0.01, false, ""
    touchArea:addClickFuntion(self, self.onTap)

    self.backdrop = makeHiddenObject(self.content)
    self.backdrop.transform.localScale = Vector3(1.05, 1.05, 1)
    -- The background grows slowly, as if the camera moved forward.
    self:repeatTween(ScaleTween.begin(self.backdrop, 20, Vector3(1.12, 1.12, 1)))
    self.backgroundImage = UICreate.createImage(self.backdrop, "", 0, 0, 0, 0)
    self.components.winBg = self.backgroundImage.widget.object
    self.components.heroImgObj = UICreate.createHolon(self.bottomEdge)
    self.components.effectObj = UICreate.createHolon(self.content)
    self.components.hitedBg = self:createCover("hurt", 15).widget.object
    self:buildDialogue()
    self:buildGuide()
    self.components.blackBg = self:createCover("black", 38).widget.object
    self.components.whiteBg = self:createCover("white", 39).widget.object

    local upperRight = self:createAnchor(1, 1)
    self.skipButton = look.createButton(upperRight, "跳过", 528, 288, 128, "tab")
    self.skipButton:setDepth(50)
    self.skipButton:addClickFuntion(self, self.askToSkip)
    self.autoButton = look.createButton(upperRight, "自动", 392, 288, 128, "tab")
    self.autoButton:setDepth(50)
    self.autoButton:addClickFuntion(self, self.chooseNextAutoSpeed)
    self:setAutoSpeed(0)
end

--- Creates the dialogue box, which has room for three lines, and the plate with the speaker's name.
function plot:buildDialogue()
    self.words = makeHiddenObject(self.bottomEdge)  -- the timeline shows this object during each line of the dialogue
    local upObject = makeHiddenObject(self.words)
    local narration, dialogue = makeHiddenObject(upObject), makeHiddenObject(upObject)
    for _, parent in ipairs {narration, dialogue} do
        makeSprite(parent, "night", 0, -236, 4000, 296, 16)
    end
    look.createSprite(dialogue, "panel", 0, -258, 840, 160, 20)
    self.namePlate = makeSprite(dialogue, "name", -392, -170, 160, 48, 22)
    self.namePlate.pivot = Widget.Pivot.left
    self.speakerLabel = look.createLabel(dialogue, "", -372, -169, 20, look.goldColour)
    self.speakerLabel.overflowMethod = Label.Overflow.resizeFreely
    self.speakerLabel:setDepth(24)
    self.narrationParent, self.dialogueParent =
        UICreate.createHolon(narration), UICreate.createHolon(self:createTextFrame(dialogue))
    local components = self.components
    components.upObject, components.sceneObj, components.dialogueObj = upObject, narration, dialogue
    components.contentLbl = makeLabel(self.dialogueParent, 0, 0, 752, 24).widget.object
    components.sceneDesLbl = makeLabel(self.narrationParent, 0, 0, 752, 24).widget.object
    components.nameLbl = self.speakerLabel.widget.object
    self.measuringLabel = makeLabel(narration, 0, 2000, 752, 24)  -- outside the screen; measures the width of texts
    self.tapMark = makeHiddenObject(self.words, 388, -314)
    look.createSprite(self.tapMark, "next", 0, 0, 32, 32, 26)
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
    local upperLeft = self:createAnchor(-1, 1)
    self.button = makeHiddenObject(upperLeft)
    makeSprite(self.button, "light", -380, -92, 460, 200, 26)
    local setOutButton = look.createButton(self.button, heroes[1001].name .. " 出发", -380, -92, 320, "gold")
    setOutButton:setDepth(30)
    setOutButton:addClickFuntion(self, self.setOut)
    local hand = UICreate.createHolon(self.button, -264, -160)
    makeSprite(hand, "hand", 0, 0, 96, 108, 36)
    self:repeatTween(PositionTween.begin(hand, 0.45, Vector3(-252, -172, 0)))

    local guide, components = makeHiddenObject(upperLeft), self.components
    components.heroGuideObj = guide
    components.guideLblBg = makeSprite(guide, "bubble", 0, 0, 0, 0, 28).widget.object
    components.guideLbl = makeLabel(guide, 0, 0, 320, 30).widget.object
    components.headBg = makeSprite(guide, "light", 0, 0, 160, 160, 27).widget.object
    components.headIcon2 = makeSprite(guide, "ui_plot_maikef", 0, 0, 0, 0, 30).widget.object
    local namePlate = UICreate.createHolon(guide, 20, -8)
    components.headNameBg = makeSprite(namePlate, "name", 0, 0, 96, 32, 32).widget.object
    local nameLabel = look.createTitle(namePlate, "", 0, 0, look.textColour)
    nameLabel.fontSize = 16
    nameLabel:setDepth(34)
    components.headNameLbl = nameLabel.widget.object
end

--- Repeats a tween back and forth without end.
function plot:repeatTween(tween)
    tween.style = WidgetTween.Style.pingPong
    tween.ease = 4  -- inOutSine: slow at both ends
end

-- Playing the story.

function plot:show(storyName)
    self.storyName = storyName
    plot.showTownScreen(false)
    local timeline = timelineUtil()
    timeline:Init()
    for name, object in pairs(self.components) do timeline:SetComponents(name, object) end
    self.listeners = {}
    self:listen("Polt_Playable_LoadComplete", self.onLoaded)
    self:listen("Polt_Playable_PlayEnd", self.onEnd)
    self:listen("PLOT_CONTENT_UPDATE", self.onNextLine)
    self:listen("PLOTWINDOW_BG_LOADED", self.onBackgroundLoaded)
    timeline:ChangePlayable(storyName)
    self:eachFrame(self.updateTapMark)
    sequence:close()
end

function plot:listen(event, handler)
    self.listeners[event] = MsgUtil.addEventListener(event, self, handler)
end

function plot:onLoaded()
    self.isLoaded = true
    -- These tracks of the timeline show and hide the objects self.backdrop, self.words and self.button.
    for _, track in ipairs {"backdrop", "words", "button"} do timelineUtil():SetBinding(track, self[track]) end
    timelineUtil():Play()
end

--- Called in each frame. Shows a mark while the story waits for a tap.
function plot:updateTapMark()
    if self.button.shown and not self.hasShownButton then
        self.hasShownButton = true
        self:setAutoSpeed(0)  -- the story waits until the player presses the button
    end
    self.tapMark.shown = timelineUtil().playState == pausedState and self.autoSpeedIndex == 0
end

--- Called when the player taps on the screen. The first tap shows the whole line at once, the next one
--- continues the story. If the button is shown, only the button continues it.
function plot:onTap()
    if timelineUtil().playState ~= pausedState or not self.button.shown then self:continueStory() end
end

function plot:continueStory()
    if timelineUtil().playState == pausedState then timelineUtil():Resume() else timelineUtil():SkipTimeLine() end
end

--- Called for the button of buildGuide(), which also works before the whole text beside it is visible.
function plot:setOut()
    if timelineUtil().playState ~= pausedState then timelineUtil():SkipTimeLine() end
    timelineUtil():Resume()
end

--- With 0, the story waits for a tap after each line. Otherwise it continues by itself, at the speed with
--- this index in `autoSpeeds`.
function plot:setAutoSpeed(index)
    self.autoSpeedIndex = index
    timelineUtil().autoNext, timelineUtil().speed = index > 0, autoSpeeds[index] or 1
    self.autoButton.label = index > 0 and "自动 × " .. autoSpeeds[index] or "自动"
    self.autoButton:setStyle(look.styles[index > 0 and "chosen" or "tab"])
    if index > 0 and timelineUtil().playState == pausedState then timelineUtil():Resume() end
end

function plot:chooseNextAutoSpeed() self:setAutoSpeed((self.autoSpeedIndex + 1) % (#autoSpeeds + 1)) end

--- Called for each new line, with a text like "100101&Alma&Who is there?". A line without a speaker is shown
--- in the middle of the screen.
function plot:onNextLine(line)
    local speakerId, text = line:match "^(.-)&.-&(.*)"
    self.namePlate:SetDimensions(self.speakerLabel.printedSize.x + 40, 48)
    self.measuringLabel.text = text
    -- On taller screens, the C++ code places the text lower. `offset` compensates for that. The C++ code also
    -- moves the text 315 to the left.
    local offset = MainWinDefine.V_height / 2 - 360
    self.narrationParent.transform.localPosition =
        Vector3(315 - self.measuringLabel.printedSize.x / 2, 24 + offset, 0)
    self.dialogueParent.transform.localPosition = Vector3(-62, 46 + offset, 0)
    if voices[speakerId] then LuaUtil.playMusic(voices[speakerId]) end
end

function plot:onBackgroundLoaded(path)
    LuaUtil.playMusic(path:find "10002" and "mountain_wakes" or "road_at_night")
end

--- Pauses the story, and asks the player whether to skip it.
function plot:askToSkip()
    self.speedIndexBeforeQuestion = self.speedIndexBeforeQuestion or self.autoSpeedIndex
    self:setAutoSpeed(0)
    ask {
        text = "要跳过这段故事吗？", yes = "跳过", no = "接着听",
        onYes = function() if self.isBuilt then self:finish(true) end end,
        onNo = function()
            if self.isBuilt then self:setAutoSpeed(self.speedIndexBeforeQuestion) end
            self.speedIndexBeforeQuestion = nil
        end
    }
end

plot.onBackKey = plot.askToSkip

--- Called at the end of the story. The opening story leads to the first fight. If the story couldn't be
--- loaded, it is played at the next login.
function plot:onEnd()
    if not self.hasShownButton then return self:finish(self.isLoaded) end
    plot.storeNewRole ""
    plot.showTownScreen(true)  -- not visible yet, because the sprite `cover` hides the screen
    townWindow.onSetOut()
    local cover = makeSprite(self.content, "white", 0, 0, 4000, 4000, 60)
    Tween.number(1, 0.06, 1.5, function(brightness)
        if self.isBuilt then cover.color = Colour(brightness, brightness, brightness, 1) end
    end)
    -- Closes this window 1.5 seconds after the server has sent the fight. By then, the loading screen of the
    -- fight covers the town. After 5 seconds, the window closes in any case.
    local fightStartSeconds
    Tween.number(0, 5, 5, function(elapsedSeconds)
        if not self.isBuilt then return end
        if not fightStartSeconds and FightPlayManager.instance.isInFight then fightStartSeconds = elapsedSeconds end
        if fightStartSeconds and elapsedSeconds > fightStartSeconds + 1.5 then self:finish(true) end
    end).onEnd = function()
        if self.isBuilt then self:finish(true) end
    end
end

--- Closes the window. `isDone` is false if the story must be played again at the next login.
function plot:finish(isDone)
    if isDone and self.storyName == "opening" then plot.storeNewRole "" end
    self:close()
    if not FightPlayManager.instance.isInFight then ThingUtil.instance:initSceneSound(townSceneId) end
end

--- Called when the window is closed, also if the player logs out or loses the connection.
function plot:clear()
    for event, listener in pairs(self.listeners or {}) do MsgUtil.removeEventListener(event, listener) end
    timelineUtil():dispose()
    plot.showTownScreen(true)
end

-- Starting the opening story.

local listener = {classname = "Plot"}

--- Stores the id of the role that hasn't seen the opening story yet, or "" if there is none.
function plot.storeNewRole(roleId) engine.StoredSettings.getInstance():setString("opening", roleId) end

function listener:onRoleMade(packet)
    if packet.errno ~= 0 then return end
    plot.storeNewRole(tostring(int64(messages.decode(packet.id, packet.data).role_id)))
end

--- Covers the town with black. Otherwise the player would see it for a moment before the opening begins.
--- Returns a function that makes the black fade away.
local function coverTown(window)
    local parent = UICreate.createHolon(window.windowObj)
    parent:add "Panel"
    local blackCover = look.createSprite(parent, "panel", 0, 0, 4000, 4000)
    blackCover.color = Colour(0, 0, 0, 1)
    return function()
        local fadeOut = Tween.number(1, 0, 0.8, function(alpha)
            if window.isBuilt then blackCover.color = Colour(0, 0, 0, alpha) end
        end)
        fadeOut.ease = "inCubic"
        fadeOut.onEnd = function()
            if window.isBuilt then parent.shown = false end
        end
    end
end

--- Called when the town is loaded. For a new role, starts the opening: a flight over the town, and then the
--- story. If the town is loaded again after a lost connection, an opening that has already begun continues.
function listener:onMainSceneLoaded()
    local newRoleId = engine.StoredSettings.getInstance():getString "opening"
    local function isOpen(windowClass) return windowClass.latestInstance and windowClass.latestInstance.isBuilt end
    if isOpen(sequence) or isOpen(plot) or DataCenter.isBootSkipped or newRoleId ~= tostring(GlobalVar.roleId) then
        return
    end
    plot.showTownScreen(false)
    local window = townWindow.latestInstance
    local uncoverTown = window and window.isBuilt and coverTown(window)
    sequence.play(1, function() plot:open "opening" end, plot:getPreLoadList(), uncoverTown)
end

--- Shows or hides the town's own screen, which stays open behind the story.
function plot.showTownScreen(isShown)
    local window = townWindow.latestInstance
    if window and window.isBuilt then window.content.shown = isShown end
    -- With 1, the names of people and the signs of buildings are shown, too.
    PlayerData.getInstance().uiShowState = isShown and 1 or 0
    ThingUtil.instance:updateNameState(townSceneId)
end

function plot.start()
    LuaUtil.addLuaMsg(50100003, listener, listener.onRoleMade, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", listener, listener.onMainSceneLoaded)
end

return plot
