-- A list of any length, which the player scrolls with a finger. Only the visible rows exist, and they are
-- used again for other entries. So a thousand entries appear as quickly as ten.
--
--     self.things = list(self.content, 0, 0, 400, 480, 72)   -- the middle of the frame, its size, the height of a row
--     function self.things.build(row)                        -- (0, 0) is the middle of the row's left edge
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
    row.background = look.sprite(row.place, "row", self.width / 2, 0, self.width, self.rowHeight - 4, 1)
    row.background.clickScale = false
    -- A tap counts when the finger is lifted. When it goes down, it may begin to scroll the list.
    row.background:addMouseUpFuntion(row, function()
        if not self.scroll.wasDragged then self.onTap(row.entry) end
    end)
    self.build(row)
    return row
end

--- Shows these entries, from the first one on.
function list:show(entries)
    self.entries = entries
    if not self.visibleRows then
        self.visibleRows = {}
        for i = 1, math.ceil(self.height / self.rowHeight) + 1 do self.visibleRows[i] = self:makeRow() end
    end
    self.scrollArea:SetDimensions(self.width, math.max(#entries * self.rowHeight, 1))
    self.scroll:showBeginning()
    self:refresh()
end

--- Call this when the entries have changed.
function list:refresh()
    for _, row in ipairs(self.visibleRows) do row.number = nil end
    self:updateRows()
end

--- Gives each visible row the entry that belongs to its position.
function list:updateRows()
    local count = #self.visibleRows
    local first = math.max(math.floor((self.view.transform.localPosition.y - self.y) / self.rowHeight), 0)
    for number = first + 1, first + count do
        local row = self.visibleRows[number % count + 1]
        if row.number ~= number then
            row.number, row.entry = number, self.entries[number]
            row.place.shown = row.entry ~= nil
            row.place.transform.localPosition = Vector3(0, (0.5 - number) * self.rowHeight, 0)
            if row.entry ~= nil then self.fill(row, row.entry) end
        end
    end
end

return function(parent, x, y, width, height, rowHeight)
    require "engine.BoxCollider"  -- this class isn't registered yet when the scripts are loaded
    local self = setmetatable({y = y, width = width, height = height, rowHeight = rowHeight}, list)
    self.view = UICreate.createHolon(parent, x, y)
    self.panel = self.view:add "Panel"
    self.panel.clipping = DrawCall.Clipping.soft
    self.panel.clipSoftness = Vector2(0, 0)
    self.panel.clipRegion = Vector4(0, 0, width, height)
    self.view:add "BoxCollider".size = Vector3(width, height, 0)  -- a finger between two rows also scrolls the list
    self.rows = UICreate.createHolon(self.view, -width / 2, height / 2)
    -- This invisible sprite is as high as all entries, so that the player can scroll to the last one.
    self.scrollArea = look.sprite(self.rows, "line", 0, 0, width, height)
    self.scrollArea.pivot, self.scrollArea.alpha = Widget.Pivot.upperLeft, 0
    self.scroll = self.view:add "ScrollView"
    self.scroll.onChange = function() self:updateRows() end
    return self
end
