local look = require "look"
local question = require "window" "Lua_QuestionWindow"

question.hideOther = false

local options  -- the table that the caller has passed, see the end of this file

function question:build()
    look.createSprite(self.content, "panel", 0, 0, 520, 264)
    self.textLabel = look.createLabel(self.content, "", 0, 48, 20)
    self.textLabel.pivot = Widget.Pivot.centre
    self.textLabel.alignment = 2  -- centred
    self.textLabel.overflowMethod = Label.Overflow.resizeHeight
    self.noButton = look.createButton(self.content, "", -120, -64, 208)
    self.noButton:addClickFuntion(self, self.refuse)
    self.yesButton = look.createButton(self.content, "", 120, -64, 208, "gold")
    self.yesButton:addClickFuntion(self, self.accept)
end

function question:show()
    self.textLabel.text, self.yesButton.label, self.noButton.label = options.text, options.yes, options.no
end

function question:refuse()
    local answeredOptions = options
    LuaUtil.playMusic "ui_close"
    self:close()
    if answeredOptions.onNo then answeredOptions.onNo() end
end

question.onBackKey = question.refuse

function question:accept()
    local answeredOptions = options
    self:close()
    answeredOptions.onYes()
end

--- Asks the player a question. Calls `onYes` if he agrees, and otherwise `onNo`, which may be missing:
---
---     local ask = require "question"
---     ask {text = "Leave?", yes = "Leave", no = "Stay", onYes = leave}
return function(newOptions)
    options = newOptions
    LuaUtil.playMusic "ui_open"
    question:open()
end
