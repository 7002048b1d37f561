local look = require "look"
local question = require "window" "Lua_QuestionWindow"

question.hideOther = false

local options

function question:build()
    look.sprite(self.content, "panel", 0, 0, 520, 264)
    self.text = look.write(self.content, "", 0, 48, 20)
    self.text.pivot = Widget.Pivot.centre
    self.text.alignment = 2
    self.text.overflowMethod = Label.Overflow.resizeHeight
    self.no = look.button(self.content, "", -120, -64, 208)
    self.no:addClickFuntion(self, self.refuse)
    self.yes = look.button(self.content, "", 120, -64, 208, "gold")
    self.yes:addClickFuntion(self, self.accept)
end

function question:show()
    self.text.text, self.yes.label, self.no.label = options.text, options.yes, options.no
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
---     ask {text = "Leave?", yes = "Leave", no = "Stay", onYes = leave}
return function(newOptions)
    options = newOptions
    LuaUtil.playMusic "ui_open"
    question:open()
end
