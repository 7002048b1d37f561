-- A short show in place of the world, see tables/tb_animation_set.lua:
--
--     local sequence = require "sequence"
--     sequence.play(1, function() nextWindow:open() end, nextWindow:getPreLoadList())
--
-- The function is called once: when the sequence has ended, was skipped, or couldn't be loaded. It isn't called after
-- the player has left the game. The black bars stay until the next window is there and calls sequence:close(), so that
-- the player can't press anything else in between. The files of that window are loaded meanwhile.

local look = require "look"

local sequence = require "window" "Lua_SequenceWindow"
sequence.showBlackMask = false
sequence.classname = "Sequence"

local whenDone
local filesOfNext
local whenBegun

local function player() return AnimationCalculusManager.instance end

--- `begun` may be missing.
function sequence.play(id, done, files, begun)
    MsgUtil.addEventListener(AnimationCalculusManager.AnimationCalculusManager_onAnimationEnd, sequence, sequence.finish)
    MsgUtil.addEventListener(
        AnimationCalculusManager.AnimationCalculusManager_AnimationCalculusUIEvent, sequence, sequence.onEvent)
    whenDone, filesOfNext, whenBegun = done, files, begun
    sequence:open(id)
end

function sequence.skip()
    player():skipAnimation()
    sequence:finish()
end

sequence.onBackKey = sequence.skip

function sequence:finish()
    local done = whenDone
    if not done then return end
    whenDone = nil
    local screen = sequence.latest
    if screen and screen.isBuilt then screen.button:setEnable(false) end
    done()
end

-- What the screen shows meanwhile.

local function bar(parent, y)
    look.sprite(parent, "line", 0, y, 4000, 1000).color = Colour(0, 0, 0, 1)
end

local titleX = -400  -- in the evening sky

--- Moves a label to its place and opacity within a second.
local function fade(label, y, alpha)
    player():doTween(label, {px = titleX, py = y, alpha = alpha, durationTime = 0.9, easeType = 3})
end

--- Makes a line of text that is still transparent.
local function line(parent, text, y, size, colour)
    local label = look.title(parent, text, titleX, y, colour)
    label.fontSize = size
    local faded = label.uiwidget.colour
    faded.a = 0
    label.uiwidget.colour = faded
    return label
end

--- What happens at each row of tb_animation_ui.
local events = {
    function(screen)
        fade(screen.town, 190, 1)
        fade(screen.hour, 144, 1)
    end,
    function(screen)
        fade(screen.town, 200, 0)
        fade(screen.hour, 144, 0)
    end
}

function sequence:build()
    local top = self:corner(0, 1)
    bar(top, 780)
    bar(self:corner(0, -1), -780)
    local field = look.sprite(self.content, "panel", 0, 0, 4000, 4000, -5)  -- takes the taps
    field.alpha, field.clickScale, field.clickSound = 0.01, false, ""
    field:addClickFuntion(self, function() end)
    self.town = line(top, "余烬镇", 180, 40, look.gold)
    self.hour = line(top, "日落后一小时", 134, 20, look.letters)
    self.button = look.button(self:corner(1, -1), "跳过", 568, -320, 112, "tab")
    self.button:addClickFuntion(self, sequence.skip)
end

--- While the first section plays, the second one is loaded, and then the pictures of the next window.
function sequence:show(id)
    local function load(type, path) PreLoadManager.getInstance():preLoadData(type, path, 60, "") end
    player():getPreLoadRes(id):forEach(function(file) load(file.value, file.key) end)
    for _, file in ipairs(filesOfNext) do
        if file.type == LoadFileType.IMG then load(file.type, file.resName) end
    end
    if whenBegun then whenBegun() end
    whenBegun = nil
    player():startAnimation(id)
end

function sequence:onEvent(id)
    local screen = sequence.latest
    if whenDone and screen.isBuilt and events[id] then events[id](screen) end
end

return sequence
