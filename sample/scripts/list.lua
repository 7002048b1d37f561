-- A list of any length, which the player scrolls with a finger. Only the visible rows exist, and they are
-- used again for other entries. So a thousand entries appear as quickly as ten.
--
--     local createList = require "list"
--     -- the middle of the frame, its size, and the height of a row
--     self.itemList = createList(self.content, 0, 0, 400, 480, 72)
--     function self.itemList.buildRow(row)  -- (0, 0) is the middle of the row's left edge
--         row.nameLabel = look.createLabel(row.container, "", 24, 0, 20)
--     end
--     function self.itemList.fillRow(row, item) row.nameLabel.text = item.name end
--     function self.itemList.onTap(item) ... end
--     self.itemList:show {{name = "Lantern"}, {name = "Rope"}}

local look = require "look"

local list = {}
list.__index = list

function list.buildRow(row) end
function list.fillRow(row, entry) end
function list.onTap(entry) end

function list:makeRow()
    local row = {container = UICreate.createHolon(self.rowParent, 0, -self.rowHeight / 2)}
    row.background = look.createSprite(row.container, "row", self.width / 2, 0, self.width, self.rowHeight - 4, 1)
    row.background.clickScale = false
    -- A tap counts when the finger is lifted. When it goes down, it may begin to scroll the list.
    row.background:addMouseUpFuntion(row, function()
        if not self.scrollView.wasDragged then self.onTap(row.entry) end
    end)
    self.buildRow(row)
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
    self.scrollView:showBeginning()
    self:refresh()
end

--- Call this when the entries have changed.
function list:refresh()
    for _, row in ipairs(self.visibleRows) do row.entryIndex = nil end
    self:updateRows()
end

--- Gives each visible row the entry that belongs to its position.
function list:updateRows()
    local rowCount = #self.visibleRows
    local entriesAbove = math.max(  -- how many entries are hidden above the frame
        math.floor((self.view.transform.localPosition.y - self.unscrolledY) / self.rowHeight), 0)
    for entryIndex = entriesAbove + 1, entriesAbove + rowCount do
        local row = self.visibleRows[entryIndex % rowCount + 1]
        if row.entryIndex ~= entryIndex then
            row.entryIndex, row.entry = entryIndex, self.entries[entryIndex]
            row.container.shown = row.entry ~= nil
            row.container.transform.localPosition = Vector3(0, (0.5 - entryIndex) * self.rowHeight, 0)
            if row.entry ~= nil then self.fillRow(row, row.entry) end
        end
    end
end

return function(parent, x, y, width, height, rowHeight)
    require "engine.BoxCollider"  -- this class isn't registered yet when the scripts are loaded
    local self = setmetatable({unscrolledY = y, width = width, height = height, rowHeight = rowHeight}, list)
    self.view = UICreate.createHolon(parent, x, y)  -- moves when the player scrolls
    self.panel = self.view:add "Panel"
    self.panel.clipping = DrawCall.Clipping.soft
    self.panel.clipSoftness = Vector2(0, 0)
    self.panel.clipRegion = Vector4(0, 0, width, height)
    self.view:add "BoxCollider".size = Vector3(width, height, 0)  -- a finger between two rows also scrolls the list
    self.rowParent = UICreate.createHolon(self.view, -width / 2, height / 2)
    -- This invisible sprite is as high as all entries, so that the player can scroll to the last one.
    self.scrollArea = look.createSprite(self.rowParent, "line", 0, 0, width, height)
    self.scrollArea.pivot, self.scrollArea.alpha = Widget.Pivot.upperLeft, 0
    self.scrollView = self.view:add "ScrollView"
    self.scrollView.onChange = function() self:updateRows() end
    return self
end
