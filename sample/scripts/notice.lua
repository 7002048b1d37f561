-- The window that shows a notice to all players. The C++ code downloads the notice and stores it in
-- DataCenter.bulletinStr.

local json = require "cjson.safe"
local look = require "look"
local createTextPage = require "reading"

local notice = require "window" "Lua_BulletinWindow"

notice.hideOther = false

local textColour, titleColour = look.hexColour "192E41", look.hexColour "3F6180"

--- Adds the background picture, which would otherwise appear after the text.
local baseGetPreLoadList = notice.getPreLoadList
function notice:getPreLoadList()
    local files = baseGetPreLoadList(self)
    files[#files + 1] = {type = LoadFileType.IMG, resName = "/images/loading/announcementWindowBg.png"}
    return files
end

function notice:build()
    UICreate.createImage(self.content, "/images/loading/announcementWindowBg.png", 0, 0, 1006, 579):setDepth(0)
    self.titleLabel = look.shrinkToWidth(look.createTitle(self.content, "", 0, 224, titleColour), 840)
    self.textPage = createTextPage(self.content, -8, 6, 840, 344, textColour)
    local closeButton = look.createButton(self.content, "知道了", 0, -214, 208, "gold")
    closeButton:addClickFuntion(self, self.close)
end

function notice:show()
    local bulletin = json.decode(DataCenter.bulletinStr or "")
    if type(bulletin) ~= "table" then bulletin = {content = DataCenter.bulletinStr} end
    self.titleLabel.text = bulletin.title or "公告"
    self.textPage:setText(bulletin.content or "")
end

notice.onMaskClick, notice.onBackKey = notice.close, notice.close

--- The C++ code calls this when it has downloaded a notice.
function bulletinData()
    notice:open()
end

--- Closes the notice when the player logs in, so that it doesn't cover the game.
function notice.start() LuaUtil.addLuaMsg(50100001, notice, notice.close, false) end

return notice
