-- The base class of all windows that are written in Lua. Each window is a table with a name. The client opens
-- and closes the window by this name, and decides which windows it covers:
--
--     local bag = require "window" "Lua_BagWindow"
--
--     function bag:build()          -- creates the controls in self.content, once for each opening
--         self.titleLabel = UICreate.createLabel(self.content, "", 0, 300, 400, 40, 26)
--     end
--     function bag:show(page)       -- gets the value that was passed to open()
--         self.titleLabel.text = "Page " .. page
--     end
--
--     bag:open(2)
--     bag:close()
--
-- Each opening creates a new `self`, so no values of the previous opening are left. To change a default
-- setting, write it into the window's table: `bag.hideOther = false`.
--
-- When a window is closed, other windows reuse its labels and buttons. So a callback that may come late, from
-- a tween or a server, must first check `self.isBuilt`. Otherwise it could change another window.

local messages = require "messages"

--- The default settings of all windows. The C++ code reads them at any time, see client/ui/windows/README.md.
local baseWindow = {
    layer = 4500,
    hideOther = true,         -- hides the windows below this one
    neverHide = false,
    isFullSizeWin = false,
    isMainMenu = false,
    delayOtherVisible = false,
    delayVisible = 0,
    isModel = true,           -- if showBlackMask is true, too: a dark mask blocks touches beside this window
    showBlackMask = true,
    setHasBlackMask = true,
    atlases = {},             -- the atlases of the window's sprites, except the common ones
    -- Depths and render queues of the panels in the window.
    offsetDepth = 10,
    offsetDepth2 = 1,
    panelAutoRenderQ = false,
    haveHigherRenderQ = false
}
baseWindow.__index = baseWindow

-- The table of each window, by the window's name. Its field `latestInstance` is the `self` of the latest opening.
local windowClasses = {}
-- A list with the value that c_addWinData() has received for the next window to open; nil if there is none.
local nextOpenArguments

--- Asks the C++ code to open or close a window.
local function requestWindowAction(name, action, data)
    MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam(name, action, data))
end

--- The files that are loaded before the window opens. Without them, its buttons would appear one by one.
function baseWindow:getPreLoadList()
    local files = {}
    for _, atlas in ipairs {"controls", "commonAtlas3", "commomAtlas", unpack(self.atlases)} do
        files[#files + 1] = {type = LoadFileType.ATLAS, resName = atlas}
    end
    return files
end

function baseWindow:build() end
function baseWindow:show() end
function baseWindow:setDepth() end
function baseWindow:clear() end    -- called when the window is closed
function baseWindow:onMaskClick() end
baseWindow.onBackKey = nil         -- a function, if the window reacts to the back key

--- Calls a function in each frame, as long as the window is open.
function baseWindow:eachFrame(callback)
    local tween
    tween = Tween.number(0, 1, 86400, function()
        if not self.isBuilt then return tween and tween:stop() end
        callback(self)
    end)
    tween.onEnd = function()  -- the tween ends after a day, but the window may still be open
        if self.isBuilt then self:eachFrame(callback) end
    end
end

--- Creates a parent for controls that stay at a corner or an edge of the screen, whatever the screen's size.
--- (-1, 1) is the upper left corner, (0, -1) the lower edge. A notch never covers them. Set their positions
--- as on a screen of 1280 x 720.
function baseWindow:createAnchor(horizontal, vertical)
    local object = UICreate.createHolon(self.content)
    self.anchors = self.anchors or {}
    self.anchors[#self.anchors + 1] = {object = object, horizontal = horizontal, vertical = vertical}
    self.resizeListener = self.resizeListener or MsgUtil.addEventListener("SCREEN_RESIZE", self, self.adaptToScreen)
    self:adaptToScreen()
    return object
end

--- Called when the size of the screen has changed, and for each new anchor.
function baseWindow:adaptToScreen()
    -- How far the corners are from those of a screen of 1280 x 720.
    local shiftX, shiftY = MainWinDefine.V_width / 2 - 640 - GlobalVar.screenOffset, MainWinDefine.V_height / 2 - 360
    for _, anchor in ipairs(self.anchors) do
        anchor.object.transform.localPosition = Vector3(anchor.horizontal * shiftX, anchor.vertical * shiftY, 0)
    end
end

--- Calls a function for each message with this number from the game server, as long as the window is open:
---
---     self:listenToMessage(50104002, function(message) ... message.mail_list ... end)
function baseWindow:listenToMessage(number, callback)
    LuaUtil.addLuaMsg(number, self, function(_, packet)
        if self.isBuilt and packet.errno == 0 then callback(messages.decode(packet.id, packet.data)) end
    end, false)
end

--- The C++ code calls this to show or hide the dark mask behind the window.
function baseWindow:setBlackMaskFun(isShown)
    if isShown and not self.mask then
        self.mask = UICreate.createUIAtlasImage(self.content, "commomAtlas", "ui_black50", 0, 0, 4000, 4000)
        self.mask.clickSound = ""
        self.mask.clickScale = false
        self.mask:addClickFuntion(self, self.onMaskClick)
        self.mask:setDepth(-10)
    end
    if self.mask then self.mask:setEnable(isShown) end
end

local backKeyWindows = {}  -- the open windows that the back key can close, the latest last

local coveringWindows = {"TipsWindow", "LoadTipsWindow", "ReconnectingWindow", "ReconnectWindow", "LoadingScreenWindow"}

--- True if a window of the C++ code covers the scripts' windows. Then the player couldn't see which window
--- the back key closes.
local function isCovered()
    for _, name in ipairs(coveringWindows) do
        if WindowMananger.getInstance():isWindowShowing(name) then return true end
    end
end

--- The C++ code calls this at the end of each frame. The back key closes only the latest window.
function onFrameEnd()
    local latestWindow = backKeyWindows[#backKeyWindows]
    if latestWindow and engine.Input.getInstance():wentDown "escape" and not isCovered() then
        latestWindow:onBackKey()
    end
end

local function removeFromBackKeyWindows(window)
    for i = #backKeyWindows, 1, -1 do
        if backKeyWindows[i] == window then table.remove(backKeyWindows, i) end
    end
end

-- The C++ code calls the following functions to open and close windows, see client/ui/windows/README.md.

function setWindowTable(name)
    local openArguments = nextOpenArguments or {}
    nextOpenArguments = nil
    local class = assert(windowClasses[name], "there is no window " .. name .. ", or nobody has required its script")
    class.latestInstance = setmetatable({openArguments = openArguments}, class)
    WindowMananger.getInstance():setWinTable(name, class.latestInstance)
end

function c_addWinData(name, data)
    if not WindowMananger.getInstance():isWindowShowing(name) then
        nextOpenArguments = {data}
        return
    end
    local self = windowClasses[name].latestInstance
    self.openArguments = {data}
    if self.isBuilt then self:show(data) end
end

function openWin(name, self, container)
    self.windowObj = UICreate.createHolon(container)
    self.windowObj.name = name
    self.content = UICreate.createHolon(self.windowObj)
    self.contentPanel = self.content:add "Panel"
    self:build()
    self.isBuilt = true
    if self.onBackKey then backKeyWindows[#backKeyWindows + 1] = self end
    self:show(unpack(self.openArguments))
    if self.layer >= 2500 and not self.isFullSizeWin then  -- 2500 is MainWinDefine::MAIN_WINDOW_LAYER
        self.content.transform.localScale = Vector3(0.92, 0.92, 1)
        Tween.scale(self.content, 1, 0.18).ease = "outBack"
    end
end

function closeWin(self)
    removeFromBackKeyWindows(self)
    if self.resizeListener then MsgUtil.removeEventListener("SCREEN_RESIZE", self.resizeListener) end
    if self.isBuilt then self:clear() end
    self.isBuilt = false
end

return function(name)
    local class = setmetatable({name = name, classname = name}, baseWindow)
    class.__index = class
    -- These functions don't use self.name, because a window may store another name there.
    function class:open(data) requestWindowAction(name, WinParam.ACTION_OPEN, data) end
    function class:close() requestWindowAction(name, WinParam.ACTION_CLOSE) end
    windowClasses[name] = class
    return class
end
