-- While the login waits for a server, a lantern swings. The core's own window takes the presses and shows nothing.

local look = require "look"

local waiting = require "window" "Lua_WaitingWindow"
waiting.hideOther = false
waiting.showBlackMask = false

local patience = 0.4  -- seconds; what is quicker needs no sign

function waiting:build()
    local hook = UICreate.createHolon(self.content, 0, 72)
    hook.transform.localEuler = Vector3(0, 0, -15)
    local lantern = UICreate.createHolon(hook)
    look.sprite(lantern, "lantern", 0, -48, 96, 96, 4)
    local swing = RotationTween.begin(lantern, 0.9, Vector3(0, 0, 30))
    swing.style = WidgetTween.Style.pingPong
    swing.ease = 4  -- inOutSine
    look.title(self.content, "正在连接…", 0, -56, look.letters)
end

local listener = {classname = "Waiting"}
local isAwaited = false  -- whether the sign is to come

local function isShown(name)
    return WindowMananger.getInstance():isWindowShowing(name)
end
local function waits() return isShown "ActivityIndicatorWindow" end

function listener.onChange()
    local isSeen = isShown(waiting.name)
    if isSeen and not waits() then return waiting:close() end
    if isSeen or isAwaited or not waits() then return end
    isAwaited = true
    Tween.number(0, 1, patience, function() end).onEnd = function()
        isAwaited = false
        if waits() then waiting:open() end
    end
end

function waiting.start()
    MsgUtil.addEventListener("TOP_WINDOW_CHANGE", listener, listener.onChange)
end

return waiting
