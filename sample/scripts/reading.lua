-- A text that is longer than its frame. The player scrolls it with a finger.
--
--     local createTextPage = require "reading"
--     self.textPage = createTextPage(self.content, 0, 0, 800, 400)   -- the middle of the frame, and its size
--     self.textPage:setText "What there is to know..."

local look = require "look"

local textPage = {}
textPage.__index = textPage

local margin = 8  -- the text fades out within this distance of the frame's edge

function textPage:setText(text)
    self.label.text = text
    self.hiddenHeight = math.max(self.label.printedSize.y + 2 * margin - self.height, 0)
    self.scrollBar.barSize = self.height / (self.height + self.hiddenHeight)
    self.scrollBarObject.shown = self.hiddenHeight > 0
    self:scrollTo(0)
end

--- Scrolls the text, so that this much of it is hidden above the frame.
function textPage:scrollTo(offset)
    self.offset = math.min(math.max(offset, 0), self.hiddenHeight)
    self.scrolledPart.transform.localPosition = Vector3(-self.width / 2, self.height / 2 - margin + self.offset, 0)
    -- The value of a scroll bar that `isUpward` is 1 at the top.
    self.scrollBar.value = self.hiddenHeight > 0 and 1 - self.offset / self.hiddenHeight or 1
end

--- Covers the frame with an invisible slider, which moves the text when the player drags it.
function textPage:makeDraggable(view)
    require "engine.BoxCollider"  -- this class isn't registered yet when the scripts are loaded
    local sliderObject = UICreate.createHolon(view)
    sliderObject:add "BoxCollider".size = Vector3(self.width, self.height, 0)
    local touchArea = look.createSprite(sliderObject, "line", 0, 0, self.width, self.height)
    touchArea.alpha = 0
    local slider, previousValue = sliderObject:add "Slider", nil
    slider.back, slider.isUpward = touchArea.widget, true
    slider.onChange = function()
        if previousValue then self:scrollTo(self.offset + (slider.value - previousValue) * self.height) end
        previousValue = slider.value
    end
    slider.onDragFinished = function() previousValue = nil end
end

return function(parent, x, y, width, height, textColour)
    local self = setmetatable({width = width, height = height}, textPage)
    local view = UICreate.createHolon(parent, x, y)
    local panel = view:add "Panel"
    panel.clipping = DrawCall.Clipping.soft
    panel.clipSoftness = Vector2(0, margin)
    panel.clipRegion = Vector4(0, 0, width, height)
    self.scrolledPart = UICreate.createHolon(view)
    self.label = UICreate.createLabel(self.scrolledPart, "", 0, 0, width, 30, 20)
    self.label.pivot = Widget.Pivot.upperLeft
    self.label.overflowMethod = Label.Overflow.resizeHeight
    self.label.spacingY = 10
    self.label.colorStr = textColour or look.textColour
    self:makeDraggable(view)

    self.scrollBarObject = UICreate.createHolon(parent, x + width / 2 + 20, y)
    self.scrollBar = self.scrollBarObject:add "ScrollBar"
    local backSprite = look.createSprite(self.scrollBarObject, "scroll_back", 0, 0, 12, height, 3)
    local barSprite = look.createSprite(self.scrollBarObject, "scroll", 0, 0, 8, height, 4)
    self.scrollBar.back, self.scrollBar.bar, self.scrollBar.isUpward = backSprite.widget, barSprite.widget, true
    return self
end
