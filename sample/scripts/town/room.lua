-- The windows behind the doors of the town. Each is a panel with the name of the house and what somebody says in there:
--
--     local forge = room("Lua_ForgeWindow", {title = "铁匠铺", icon = "forge", words = "别碰那块铁，还烫着。"})
--     function forge:furnish() ... end   -- in self.panel, which counts from its upper left corner, downward with a minus
--
-- The cross, a press beside it and the back key lead out.

local look = require "look"
local window = require "window"

local width, height = 912, 572

local room = {}

function room:build()
    local wall = look.sprite(self.content, "panel", 0, 0, width, height)
    wall.clickSound, wall.clickScale = "", false
    wall:addClickFuntion(self, function() end)  -- or a press between two buttons would close the window
    self.panel = UICreate.createHolon(self.content, -width / 2, height / 2)
    self:draw(self.panel, self.about.icon, 56, -52, 40)
    look.write(self.panel, self.about.title, 88, -52, 26, look.gold)
    self.words = look.write(self.panel, "", 32, -100, 20, look.faint)
    self.words.overflowMethod = Label.Overflow.resizeFreely
    self:say(self.about.words)
    local out = look.button(self.panel, "", width - 60, -60, 72, "tab")
    out:setIcon("town", "close", 0, 1, 1)
    out:addClickFuntion(self, self.leave)
    self:furnish()
end

function room:furnish() end

--- A sprite of the town's atlas with its middle at (x, y).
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

return function(name, about)
    local made = window(name)
    made.about, made.atlases = about, {"town"}
    for key, value in pairs(room) do made[key] = value end
    return made
end
