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

local endCallback
local nextWindowFiles
local beginCallback

local function manager() return AnimationCalculusManager.instance end

--- Calls `onBegin` when the sequence begins. `onBegin` may be missing.
function sequence.play(id, onEnd, files, onBegin)
    MsgUtil.addEventListener(AnimationCalculusManager.AnimationCalculusManager_onAnimationEnd, sequence, sequence.finish)
    MsgUtil.addEventListener(
        AnimationCalculusManager.AnimationCalculusManager_AnimationCalculusUIEvent, sequence, sequence.onEvent)
    endCallback, nextWindowFiles, beginCallback = onEnd, files, onBegin
    sequence:open(id)
end

function sequence.skip()
    manager():skipAnimation()
    sequence:finish()
end

sequence.onBackKey = sequence.skip

function sequence:finish()
    local onEnd = endCallback
    if not onEnd then return end
    endCallback = nil
    local window = sequence.latest
    if window and window.isBuilt then window.button:setEnable(false) end
    onEnd()
end

-- The window during the sequence: black bars, titles and a button.

local function makeBlackBar(parent, y)
    look.sprite(parent, "line", 0, y, 4000, 1000).color = Colour(0, 0, 0, 1)
end

local titleX = -400

--- Moves a label to this height and opacity within a second.
local function fade(label, y, alpha)
    manager():doTween(label, {px = titleX, py = y, alpha = alpha, durationTime = 0.9, easeType = 3})
end

--- Creates a title that is still transparent.
local function makeTitle(parent, text, y, size, colour)
    local label = look.title(parent, text, titleX, y, colour)
    label.fontSize = size
    local textColour = label.uiwidget.colour
    textColour.a = 0
    label.uiwidget.colour = textColour
    return label
end

--- What the window does at each event of the sequence. The indexes are rows of "tb_animation_ui".
local eventHandlers = {
    function(window)
        fade(window.town, 190, 1)
        fade(window.hour, 144, 1)
    end,
    function(window)
        fade(window.town, 200, 0)
        fade(window.hour, 144, 0)
    end
}

function sequence:build()
    local top = self:corner(0, 1)
    makeBlackBar(top, 780)
    makeBlackBar(self:corner(0, -1), -780)
    -- This sprite takes all taps, so that they reach nothing behind it.
    local touchArea = look.sprite(self.content, "panel", 0, 0, 4000, 4000, -5)
    touchArea.alpha, touchArea.clickScale, touchArea.clickSound = 0.01, false, ""
    touchArea:addClickFuntion(self, function() end)
    self.town = makeTitle(top, "余烬镇", 180, 40, look.gold)
    self.hour = makeTitle(top, "日落后一小时", 134, 20, look.letters)
    self.button = look.button(self:corner(1, -1), "跳过", 568, -320, 112, "tab")
    self.button:addClickFuntion(self, sequence.skip)
end

--- While the first section plays, the second one is loaded, and then the pictures of the next window.
function sequence:show(id)
    local function load(type, path) PreLoadManager.getInstance():preLoadData(type, path, 60, "") end
    manager():getPreLoadRes(id):forEach(function(file) load(file.value, file.key) end)
    for _, file in ipairs(nextWindowFiles) do
        if file.type == LoadFileType.IMG then load(file.type, file.resName) end
    end
    if beginCallback then beginCallback() end
    beginCallback = nil
    manager():startAnimation(id)
end

function sequence:onEvent(id)
    local window = sequence.latest
    if endCallback and window.isBuilt and eventHandlers[id] then eventHandlers[id](window) end
end

return sequence
