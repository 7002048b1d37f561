-- Windows that consist of one panel with a title and a greeting, like those of the town's buildings:
--
--     local createPanelWindow = require "town.room"
--     local forge = createPanelWindow("Lua_ForgeWindow", {title = "铁匠铺", icon = "forge", greeting = "别碰那块铁，还烫着。"})
--     function forge:buildPanel() ... end   -- creates the controls in self.panel
--
-- Positions in self.panel are relative to its upper left corner, with y negative downward. The player closes
-- the window with the button in its corner, with a tap outside the window or with the back key.

local look = require "look"
local createWindow = require "window"

local panelWidth, panelHeight = 912, 572

--- The functions that all these windows have.
local panelWindow = {}

function panelWindow:build()
    local background = look.createSprite(self.content, "panel", 0, 0, panelWidth, panelHeight)
    background.clickSound, background.clickScale = "", false
    background:addClickFuntion(self, function() end)  -- otherwise, a tap between two buttons would close the window
    self.panel = UICreate.createHolon(self.content, -panelWidth / 2, panelHeight / 2)
    self:createIcon(self.panel, self.description.icon, 56, -52, 40)
    look.createLabel(self.panel, self.description.title, 88, -52, 26, look.goldColour)
    self.speechLabel = look.createLabel(self.panel, "", 32, -100, 20, look.faintColour)
    self.speechLabel.overflowMethod = Label.Overflow.resizeFreely
    self:say(self.description.greeting)
    local closeButton = look.createButton(self.panel, "", panelWidth - 60, -60, 72, "tab")
    closeButton:setIcon("town", "close", 0, 1, 1)
    closeButton:addClickFuntion(self, self.leave)
    self:buildPanel()
end

function panelWindow:buildPanel() end

--- Creates a sprite from the atlas "town", centred at (x, y).
function panelWindow:createIcon(parent, spriteName, x, y, size)
    local icon = UICreate.createUIAtlasImage(parent, "town", spriteName, x, y, size, size)
    icon:setDepth(5)
    return icon
end

--- Shows this text in place of the greeting.
function panelWindow:say(text) self.speechLabel.text = text end

function panelWindow:leave()
    LuaUtil.playMusic "ui_close"
    self:close()
end
panelWindow.onMaskClick, panelWindow.onBackKey = panelWindow.leave, panelWindow.leave

return function(name, description)
    local newWindow = createWindow(name)
    newWindow.description, newWindow.atlases = description, {"town"}
    for key, value in pairs(panelWindow) do newWindow[key] = value end
    return newWindow
end
