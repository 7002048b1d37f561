-- Windows of the scripts. A screen is a table with a name; the core opens it by that name, stacks it with the others
-- and closes it:
--
--     local bag = require "window" "Lua_BagWindow"
--
--     function bag:build()          -- once it is there, in self.content
--         self.title = UICreate.createLabel(self.content, "", 0, 300, 400, 40, 26)
--     end
--     function bag:show(page)       -- each time that it is opened, with what it was opened with
--         self.title.text = "Page " .. page
--     end
--
--     bag:open(2)
--     bag:close()
--
-- Every opening makes a fresh `self`, so nothing of the last time is left. What differs from the usual stands in the
-- table: `bag.hideOther = false`.
--
-- A window that has closed gives its labels and buttons to the next one. So what comes later, from a tween or a server, asks
-- `self.isBuilt` first, or it would write into another window.

local messages = require "messages"

--- What the core asks for at any time, see LuaWindow.
local usual = {
    layer = 4500,
    hideOther = true,         -- what lies below it isn't shown
    neverHide = false,
    isFullSizeWin = false,
    isMainMenu = false,
    delayOtherVisible = false,
    delayVisible = 0,
    isModel = true,           -- presses beside it reach nothing
    showBlackMask = true,
    setHasBlackMask = true,
    atlases = {},             -- what its sprites come from, besides the usual ones
    -- Depths and queues of the panels inside.
    offsetDepth = 10,
    offsetDepth2 = 1,
    panelAutoRenderQ = false,
    haveHigherRenderQ = false
}
usual.__index = usual

local windows = {}  -- by name; `latest` is what its latest opening has made
local given         -- what the next one is opened with

local function ask(name, action, data)
    MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam(name, action, data))
end

--- Files that are there before it opens. Without the atlases its buttons would come one after the other.
function usual:getPreLoadList()
    local list = {}
    for _, atlas in ipairs {"controls", "commonAtlas3", "commomAtlas", unpack(self.atlases)} do
        list[#list + 1] = {type = LoadFileType.ATLAS, resName = atlas}
    end
    return list
end

function usual:build() end
function usual:show() end
function usual:setDepth() end
function usual:clear() end    -- called when it is closed
function usual:onMaskClick() end
usual.onBackKey = nil         -- a function where the back key leads out

--- Does this in each frame for as long as the window is open.
function usual:eachFrame(act)
    local frames
    frames = Tween.number(0, 1, 86400, function()
        if not self.isBuilt then return frames and frames:stop() end
        act(self)
    end)
    frames.onEnd = function()  -- it may be open for more than a day
        if self.isBuilt then self:eachFrame(act) end
    end
end

--- Parts in here keep to an edge or a corner of the screen, whatever its shape, and clear of a notch: (-1, 1) is the upper
--- left corner, (0, -1) the lower edge. Their places are those of a screen of 1280 x 720.
function usual:corner(side, up)
    local place = UICreate.createHolon(self.content)
    self.corners = self.corners or {}
    self.corners[#self.corners + 1] = {place = place, side = side, up = up}
    self.turns = self.turns or MsgUtil.addEventListener("SCREEN_RESIZE", self, self.settle)
    self:settle()
    return place
end

function usual:settle()
    local x, y = MainWinDefine.V_width / 2 - 640 - GlobalVar.screenOffset, MainWinDefine.V_height / 2 - 360
    for _, corner in ipairs(self.corners) do
        corner.place.transform.localPosition = Vector3(corner.side * x, corner.up * y, 0)
    end
end

--- Calls a function with each message of this kind, for as long as the window is open:
--- `self:hear(50104002, function(told) ... told.mail_list ... end)`.
function usual:hear(number, act)
    LuaUtil.addLuaMsg(number, self, function(_, packet)
        if self.isBuilt and packet.errno == 0 then act(messages.decode(packet.id, packet.data)) end
    end, false)
end

function usual:setBlackMaskFun(show)
    if show and not self.mask then
        self.mask = UICreate.createUIAtlasImage(self.content, "commomAtlas", "ui_black50", 0, 0, 4000, 4000)
        self.mask.clickSound = ""
        self.mask.clickScale = false
        self.mask:addClickFuntion(self, self.onMaskClick)
        self.mask:setDepth(-10)
    end
    if self.mask then self.mask:setEnable(show) end
end

local withBack = {}  -- the open windows that the back key can close, the latest last

local above = {"TipsWindow", "LoadTipsWindow", "ReconnectingWindow", "ReconnectWindow", "LoadingScreenWindow"}

--- Whether one of the core's own windows lies above, so that the player can't see what he would close.
local function isCovered()
    for _, name in ipairs(above) do
        if WindowMananger.getInstance():isWindowShowing(name) then return true end
    end
end

--- The back key closes only the latest window.
function onFrameEnd()
    local latest = withBack[#withBack]
    if latest and engine.Input.getInstance():wentDown "escape" and not isCovered() then latest:onBackKey() end
end

local function forget(window)
    for i = #withBack, 1, -1 do
        if withBack[i] == window then table.remove(withBack, i) end
    end
end

-- The core calls these.

function setWindowTable(name)
    local openedWith = given or {}
    given = nil
    local class = assert(windows[name], "there is no window " .. name .. ", or nobody has required its script")
    class.latest = setmetatable({openedWith = openedWith}, class)
    WindowMananger.getInstance():setWinTable(name, class.latest)
end

function c_addWinData(name, data)
    if not WindowMananger.getInstance():isWindowShowing(name) then
        given = {data}
        return
    end
    local self = windows[name].latest
    self.openedWith = {data}
    if self.isBuilt then self:show(data) end
end

function openWin(name, self, container)
    self.windowObj = UICreate.createHolon(container)
    self.windowObj.name = name
    self.content = UICreate.createHolon(self.windowObj)
    self.contentPanel = self.content:add "Panel"
    self:build()
    self.isBuilt = true
    if self.onBackKey then withBack[#withBack + 1] = self end
    self:show(unpack(self.openedWith))
    if self.layer >= 2500 and not self.isFullSizeWin then
        self.content.transform.localScale = Vector3(0.92, 0.92, 1)
        Tween.scale(self.content, 1, 0.18).ease = "outBack"
    end
end

function closeWin(self)
    forget(self)
    if self.turns then MsgUtil.removeEventListener("SCREEN_RESIZE", self.turns) end
    if self.isBuilt then self:clear() end
    self.isBuilt = false
end

return function(name)
    local class = setmetatable({name = name, classname = name}, usual)
    class.__index = class
    -- Not by self.name, which a window may use for the name of what it shows.
    function class:open(data) ask(name, WinParam.ACTION_OPEN, data) end
    function class:close() ask(name, WinParam.ACTION_CLOSE) end
    windows[name] = class
    return class
end
