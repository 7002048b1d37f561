-- A text that is longer than its frame. The player scrolls it with a finger.
--
--     self.page = reading(self.content, 0, 0, 800, 400)   -- the middle of the frame, and its size
--     self.page:write "What there is to know..."

local look = require "look"

local page = {}
page.__index = page

local margin = 8  -- the text fades out within this distance of the frame's edge

function page:write(text)
    self.text.text = text
    self.hiddenHeight = math.max(self.text.printedSize.y + 2 * margin - self.height, 0)
    self.bar.barSize = self.height / (self.height + self.hiddenHeight)
    self.track.shown = self.hiddenHeight > 0
    self:scrollTo(0)
end

--- Scrolls the text, so that this much of it is hidden above the frame.
function page:scrollTo(offset)
    self.offset = math.min(math.max(offset, 0), self.hiddenHeight)
    self.scrolledPart.transform.localPosition = Vector3(-self.width / 2, self.height / 2 - margin + self.offset, 0)
    self.bar.value = self.hiddenHeight > 0 and 1 - self.offset / self.hiddenHeight or 1
end

--- Covers the frame with an invisible slider, which moves the text when the player drags it.
function page:makeDraggable(view)
    require "engine.BoxCollider"  -- this class isn't registered yet when the scripts are loaded
    local object = UICreate.createHolon(view)
    object:add "BoxCollider".size = Vector3(self.width, self.height, 0)
    local touchArea = look.sprite(object, "line", 0, 0, self.width, self.height)
    touchArea.alpha = 0
    local slider, lastValue = object:add "Slider", nil
    slider.back, slider.isUpward = touchArea.widget, true
    slider.onChange = function()
        if lastValue then self:scrollTo(self.offset + (slider.value - lastValue) * self.height) end
        lastValue = slider.value
    end
    slider.onDragFinished = function() lastValue = nil end
end

return function(parent, x, y, width, height, colour)
    local self = setmetatable({width = width, height = height}, page)
    local view = UICreate.createHolon(parent, x, y)
    local panel = view:add "Panel"
    panel.clipping = DrawCall.Clipping.soft
    panel.clipSoftness = Vector2(0, margin)
    panel.clipRegion = Vector4(0, 0, width, height)
    self.scrolledPart = UICreate.createHolon(view)
    self.text = UICreate.createLabel(self.scrolledPart, "", 0, 0, width, 30, 20)
    self.text.pivot = Widget.Pivot.upperLeft
    self.text.overflowMethod = Label.Overflow.resizeHeight
    self.text.spacingY = 10
    self.text.colorStr = colour or look.letters
    self:makeDraggable(view)

    self.track = UICreate.createHolon(parent, x + width / 2 + 20, y)
    self.bar = self.track:add "ScrollBar"
    local back = look.sprite(self.track, "scroll_back", 0, 0, 12, height, 3)
    local bar = look.sprite(self.track, "scroll", 0, 0, 8, height, 4)
    self.bar.back, self.bar.bar, self.bar.isUpward = back.widget, bar.widget, true
    return self
end
