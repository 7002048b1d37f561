-- Windows for the buildings of the town. Each is a panel with the building's name and a greeting:
--
--     local forge = room("Lua_ForgeWindow", {title = "铁匠铺", icon = "forge", words = "别碰那块铁，还烫着。"})
--     function forge:furnish() ... end   -- creates the controls in self.panel
--
-- Positions in self.panel are relative to its upper left corner, with y negative downward. The player closes
-- the window with the button in its corner, with a tap outside the window or with the back key.

local look = require "look"
local window = require "window"

local width, height = 912, 572

local room = {}

function room:build()
    local background = look.sprite(self.content, "panel", 0, 0, width, height)
    background.clickSound, background.clickScale = "", false
    background:addClickFuntion(self, function() end)  -- otherwise, a tap between two buttons would close the window
    self.panel = UICreate.createHolon(self.content, -width / 2, height / 2)
    self:draw(self.panel, self.description.icon, 56, -52, 40)
    look.write(self.panel, self.description.title, 88, -52, 26, look.gold)
    self.words = look.write(self.panel, "", 32, -100, 20, look.faint)
    self.words.overflowMethod = Label.Overflow.resizeFreely
    self:say(self.description.words)
    local closeButton = look.button(self.panel, "", width - 60, -60, 72, "tab")
    closeButton:setIcon("town", "close", 0, 1, 1)
    closeButton:addClickFuntion(self, self.leave)
    self:furnish()
end

function room:furnish() end

--- Creates a sprite from the atlas "town", centred at (x, y).
function room:draw(parent, name, x, y, size)
    local sprite = UICreate.createUIAtlasImage(parent, "town", name, x, y, size, size)
    sprite:setDepth(5)
    return sprite
end

function room:say(text) self.words.text = text end

function room:leave()
    LuaUtil.playMusic "ui_close"
    self:close()
end
room.onMaskClick, room.onBackKey = room.leave, room.leave

return function(name, description)
    local newWindow = window(name)
    newWindow.description, newWindow.atlases = description, {"town"}
    for key, value in pairs(room) do newWindow[key] = value end
    return newWindow
end
