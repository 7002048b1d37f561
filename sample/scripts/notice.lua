-- What the operators have to say. The core fetches it and leaves it in DataCenter.bulletinStr.

local json = require "cjson.safe"
local look = require "look"
local reading = require "reading"

local notice = require "window" "Lua_BulletinWindow"

notice.hideOther = false

local ink, faded = look.colour "192E41", look.colour "3F6180"

--- Without this, the picture of the page would appear after its text.
local usual = notice.getPreLoadList
function notice:getPreLoadList()
    local list = usual(self)
    list[#list + 1] = {type = LoadFileType.IMG, resName = "/images/loading/announcementWindowBg.png"}
    return list
end

function notice:build()
    UICreate.createImage(self.content, "/images/loading/announcementWindowBg.png", 0, 0, 1006, 579):setDepth(0)
    self.title = look.fit(look.title(self.content, "", 0, 224, faded), 840)
    self.page = reading(self.content, -8, 6, 840, 344, ink)
    local done = look.button(self.content, "知道了", 0, -214, 208, "gold")
    done:addClickFuntion(self, self.close)
end

function notice:show()
    local told = json.decode(DataCenter.bulletinStr or "")
    if type(told) ~= "table" then told = {content = DataCenter.bulletinStr} end
    self.title.text = told.title or "公告"
    self.page:write(told.content or "")
end

notice.onMaskClick, notice.onBackKey = notice.close, notice.close

--- The core calls it when there is something new.
function bulletinData()
    notice:open()
end

--- A notice that is loaded late mustn't cover the game, so it is closed at the login.
function notice.start() LuaUtil.addLuaMsg(50100001, notice, notice.close, false) end

return notice
