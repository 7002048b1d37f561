-- A list of any length that a finger moves up and down. Only the rows in view exist, and one that has left it comes
-- back with another entry, so a thousand entries open as quickly as ten.
--
--     self.things = list(self.content, 0, 0, 400, 480, 72)   -- the middle of the frame, its size, and how high a row is
--     function self.things.build(row)                        -- a row counts from the middle of its left edge
--         row.name = look.write(row.place, "", 24, 0, 20)
--     end
--     function self.things.fill(row, thing) row.name.text = thing.name end
--     function self.things.onTap(thing) ... end
--     self.things:show(bag)

local look = require "look"

local list = {}
list.__index = list

function list.build(row) end
function list.fill(row, entry) end
function list.onTap(entry) end

function list:makeRow()
    local row = {place = UICreate.createHolon(self.rows, 0, -self.rowHeight / 2)}
    row.back = look.sprite(row.place, "row", self.width / 2, 0, self.width, self.rowHeight - 4, 1)
    row.back.clickScale = false
    row.back:addMouseUpFuntion(row, function()  -- not on the press, which may begin to move the list
        if not self.scroll.wasDragged then self.onTap(row.entry) end
    end)
    self.build(row)
    return row
end

--- Shows these entries from the beginning.
function list:show(entries)
    self.entries = entries
    if not self.ring then
        self.ring = {}
        for i = 1, math.ceil(self.height / self.rowHeight) + 1 do self.ring[i] = self:makeRow() end
    end
    self.paper:SetDimensions(self.width, math.max(#entries * self.rowHeight, 1))
    self.scroll:showBeginning()
    self:refresh()
end

--- To be called when the entries have changed.
function list:refresh()
    for _, row in ipairs(self.ring) do row.number = nil end
    self:follow()
end

--- Each row in view gets the entry of its place.
function list:follow()
    local count = #self.ring
    local first = math.max(math.floor((self.view.transform.localPosition.y - self.y) / self.rowHeight), 0)
    for number = first + 1, first + count do
        local row = self.ring[number % count + 1]
        if row.number ~= number then
            row.number, row.entry = number, self.entries[number]
            row.place.shown = row.entry ~= nil
            row.place.transform.localPosition = Vector3(0, (0.5 - number) * self.rowHeight, 0)
            if row.entry ~= nil then self.fill(row, row.entry) end
        end
    end
end

return function(parent, x, y, width, height, rowHeight)
    require "engine.BoxCollider"  -- which isn't there yet when the scripts are loaded
    local self = setmetatable({y = y, width = width, height = height, rowHeight = rowHeight}, list)
    self.view = UICreate.createHolon(parent, x, y)
    self.panel = self.view:add "Panel"
    self.panel.clipping = DrawCall.Clipping.soft
    self.panel.clipSoftness = Vector2(0, 0)
    self.panel.clipRegion = Vector4(0, 0, width, height)
    self.view:add "BoxCollider".size = Vector3(width, height, 0)  -- between the rows, too
    self.rows = UICreate.createHolon(self.view, -width / 2, height / 2)
    self.paper = look.sprite(self.rows, "line", 0, 0, width, height)  -- as long as all entries
    self.paper.pivot, self.paper.alpha = Widget.Pivot.upperLeft, 0
    self.scroll = self.view:add "ScrollView"
    self.scroll.onChange = function() self:follow() end
    return self
end
