-- Plays an animation sequence: a short film instead of the game world, see tables/tb_animation_set.lua.
--
--     local sequence = require "sequence"
--     sequence.play(1, function() nextWindow:open() end, nextWindow:getPreLoadList())
--
-- The function is called once: when the sequence has ended, was skipped, or couldn't be loaded. It isn't
-- called if the player has left the game. The files of the next window are loaded during the sequence.
--
-- When the next window is open, it must call sequence:close(). Until then, the window of the sequence stays
-- open, so that the player can't press anything behind it.

local look = require "look"

local sequence = require "window" "Lua_SequenceWindow"
sequence.showBlackMask = false
sequence.classname = "Sequence"

local endCallback      -- nil if no sequence is playing
local nextWindowFiles
local beginCallback

local function sequenceManager() return AnimationCalculusManager.instance end

--- Calls `onBegin` when the sequence begins. `onBegin` may be missing.
function sequence.play(id, onEnd, files, onBegin)
    MsgUtil.addEventListener(AnimationCalculusManager.AnimationCalculusManager_onAnimationEnd, sequence, sequence.finish)
    MsgUtil.addEventListener(
        AnimationCalculusManager.AnimationCalculusManager_AnimationCalculusUIEvent, sequence, sequence.onEvent)
    endCallback, nextWindowFiles, beginCallback = onEnd, files, onBegin
    sequence:open(id)
end

function sequence.skip()
    sequenceManager():skipAnimation()
    sequence:finish()
end

sequence.onBackKey = sequence.skip

function sequence:finish()
    local onEnd = endCallback
    if not onEnd then return end
    endCallback = nil
    local window = sequence.latestInstance
    if window and window.isBuilt then window.skipButton:setEnable(false) end
    onEnd()
end

-- The window during the sequence: black bars, titles and a button.

local function makeBlackBar(parent, y)
    look.createSprite(parent, "line", 0, y, 4000, 1000).color = Colour(0, 0, 0, 1)
end

local titleX = -400

--- Moves a title to this height and opacity within a second.
local function fadeTitle(label, y, alpha)
    -- With the easeType 3, outSine, the movement is slow at its end.
    sequenceManager():doTween(label, {px = titleX, py = y, alpha = alpha, durationTime = 0.9, easeType = 3})
end

--- Creates a title that is still transparent.
local function makeTitle(parent, text, y, fontSize, textColour)
    local label = look.createTitle(parent, text, titleX, y, textColour)
    label.fontSize = fontSize
    local transparentColour = label.uiwidget.colour
    transparentColour.a = 0
    label.uiwidget.colour = transparentColour
    return label
end

--- What the window does at each event of the sequence. The indexes are rows of "tb_animation_ui".
local eventHandlers = {
    function(window)
        fadeTitle(window.townLabel, 190, 1)
        fadeTitle(window.hourLabel, 144, 1)
    end,
    function(window)
        fadeTitle(window.townLabel, 200, 0)
        fadeTitle(window.hourLabel, 144, 0)
    end
}

function sequence:build()
    local topEdge = self:createAnchor(0, 1)
    makeBlackBar(topEdge, 780)
    makeBlackBar(self:createAnchor(0, -1), -780)
    -- This sprite takes all taps, so that they reach nothing behind it.
    local touchArea = look.createSprite(self.content, "panel", 0, 0, 4000, 4000, -5)
    touchArea.alpha, touchArea.clickScale, touchArea.clickSound = 0.01, false, ""
    touchArea:addClickFuntion(self, function() end)
    self.townLabel = makeTitle(topEdge, "余烬镇", 180, 40, look.goldColour)
    self.hourLabel = makeTitle(topEdge, "日落后一小时", 134, 20, look.textColour)
    self.skipButton = look.createButton(self:createAnchor(1, -1), "跳过", 568, -320, 112, "tab")
    self.skipButton:addClickFuntion(self, sequence.skip)
end

--- While the first section plays, the second one is loaded, and then the pictures of the next window.
function sequence:show(id)
    -- The files stay loaded for 60 seconds after their last use.
    local function loadFile(type, path) PreLoadManager.getInstance():preLoadData(type, path, 60, "") end
    sequenceManager():getPreLoadRes(id):forEach(function(file) loadFile(file.value, file.key) end)
    for _, file in ipairs(nextWindowFiles) do
        if file.type == LoadFileType.IMG then loadFile(file.type, file.resName) end
    end
    if beginCallback then beginCallback() end
    beginCallback = nil
    sequenceManager():startAnimation(id)
end

function sequence:onEvent(eventId)
    local window = sequence.latestInstance
    if endCallback and window.isBuilt and eventHandlers[eventId] then eventHandlers[eventId](window) end
end

return sequence
