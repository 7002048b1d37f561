-- A text that is longer than its frame; a finger moves it up and down.
--
--     self.page = reading(self.content, 0, 0, 800, 400)   -- the middle of the frame, and its size
--     self.page:write "What there is to know..."

local look = require "look"

local page = {}
page.__index = page

local margin = 8  -- in which the text fades

function page:write(text)
    self.text.text = text
    self.hidden = math.max(self.text.printedSize.y + 2 * margin - self.height, 0)
    self.bar.barSize = self.height / (self.height + self.hidden)
    self.track.shown = self.hidden > 0
    self:moveTo(0)
end

--- Moves the text until so much of it lies above the frame.
function page:moveTo(place)
    self.place = math.min(math.max(place, 0), self.hidden)
    self.paper.transform.localPosition = Vector3(-self.width / 2, self.height / 2 - margin + self.place, 0)
    self.bar.value = self.hidden > 0 and 1 - self.place / self.hidden or 1
end

--- An invisible slider covers the frame: the text moves as far as the finger on it.
function page:feelFinger(view)
    require "engine.BoxCollider"  -- which isn't there yet when the scripts are loaded
    local object = UICreate.createHolon(view)
    object:add "BoxCollider".size = Vector3(self.width, self.height, 0)
    local cover = look.sprite(object, "line", 0, 0, self.width, self.height)
    cover.alpha = 0
    local finger, last = object:add "Slider", nil
    finger.back, finger.isUpward = cover.widget, true
    finger.onChange = function()
        if last then self:moveTo(self.place + (finger.value - last) * self.height) end
        last = finger.value
    end
    finger.onDragFinished = function() last = nil end
end

return function(parent, x, y, width, height, colour)
    local self = setmetatable({width = width, height = height}, page)
    local view = UICreate.createHolon(parent, x, y)
    local panel = view:add "Panel"
    panel.clipping = DrawCall.Clipping.soft
    panel.clipSoftness = Vector2(0, margin)
    panel.clipRegion = Vector4(0, 0, width, height)
    self.paper = UICreate.createHolon(view)
    self.text = UICreate.createLabel(self.paper, "", 0, 0, width, 30, 20)
    self.text.pivot = Widget.Pivot.upperLeft
    self.text.overflowMethod = Label.Overflow.resizeHeight
    self.text.spacingY = 10
    self.text.colorStr = colour or look.letters
    self:feelFinger(view)

    self.track = UICreate.createHolon(parent, x + width / 2 + 20, y)
    self.bar = self.track:add "ScrollBar"
    local back = look.sprite(self.track, "scroll_back", 0, 0, 12, height, 3)
    local bar = look.sprite(self.track, "scroll", 0, 0, 8, height, 4)
    self.bar.back, self.bar.bar, self.bar.isUpward = back.widget, bar.widget, true
    return self
end
