local look = require "look"
local question = require "window" "Lua_QuestionWindow"

question.hideOther = false

local asked

function question:build()
    look.sprite(self.content, "panel", 0, 0, 520, 264)
    self.text = look.write(self.content, "", 0, 48, 20)
    self.text.pivot = Widget.Pivot.centre
    self.text.alignment = 2
    self.text.overflowMethod = Label.Overflow.resizeHeight
    self.no = look.button(self.content, "", -120, -64, 208)
    self.no:addClickFuntion(self, self.refuse)
    self.yes = look.button(self.content, "", 120, -64, 208, "gold")
    self.yes:addClickFuntion(self, self.answer)
end

function question:show()
    self.text.text, self.yes.label, self.no.label = asked.text, asked.yes, asked.no
end

function question:refuse()
    local refused = asked
    LuaUtil.playMusic "ui_close"
    self:close()
    if refused.onNo then refused.onNo() end
end

question.onBackKey = question.refuse

function question:answer()
    local answered = asked
    self:close()
    answered.onYes()
end

--- Asks the player; `onYes` is called when he agrees: `ask {text = "Leave?", yes = "Leave", no = "Stay", onYes = leave}`.
--- Otherwise `onNo`, if there is one.
return function(what)
    asked = what
    LuaUtil.playMusic "ui_open"
    question:open()
end
