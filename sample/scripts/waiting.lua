-- Shows a swinging lantern while the login waits for a server. The C++ code opens its own window,
-- "ActivityIndicatorWindow", at the same time, but that one only blocks the player's touches.

local look = require "look"

local waiting = require "window" "Lua_WaitingWindow"
waiting.hideOther = false
waiting.showBlackMask = false

local showDelay = 0.4  -- in seconds; the lantern isn't shown if the server answers sooner

function waiting:build()
    local hook = UICreate.createHolon(self.content, 0, 72)
    hook.transform.localEuler = Vector3(0, 0, -15)
    local lantern = UICreate.createHolon(hook)
    look.createSprite(lantern, "lantern", 0, -48, 96, 96, 4)
    local swingTween = RotationTween.begin(lantern, 0.9, Vector3(0, 0, 30))
    swingTween.style = WidgetTween.Style.pingPong
    swingTween.ease = 4  -- inOutSine: slow at both ends
    look.createTitle(self.content, "正在连接…", 0, -56, look.textColour)
end

local listener = {classname = "Waiting"}
local isScheduled = false  -- true during showDelay, before the window opens

local function isWindowShown(name)
    return WindowMananger.getInstance():isWindowShowing(name)
end
local function isClientWaiting() return isWindowShown "ActivityIndicatorWindow" end

function listener.onTopWindowChange()
    local isOpen = isWindowShown(waiting.name)
    if isOpen and not isClientWaiting() then return waiting:close() end
    if isOpen or isScheduled or not isClientWaiting() then return end
    isScheduled = true
    Tween.number(0, 1, showDelay, function() end).onEnd = function()
        isScheduled = false
        if isClientWaiting() then waiting:open() end
    end
end

function waiting.start()
    MsgUtil.addEventListener("TOP_WINDOW_CHANGE", listener, listener.onTopWindowChange)
end

return waiting
