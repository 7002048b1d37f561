-- The window with the texts that the law requires: the age rating, the privacy policy and the user agreement.

local look = require "look"
local createTextPage = require "reading"

local agreement = require "window" "Lua_ShiLingTipsWindow"

agreement.hideOther = false
agreement.layer = 8000  -- above the message box that has the links to these texts

local ageRating = [[
[FFC766]1.[-] 本游戏是一款以灯火小镇为背景的角色扮演游戏，适用于年满12周岁及以上的用户，建议未成年人在家长监护下使用。

[FFC766]2.[-] 本游戏基于架空的故事背景与幻想世界观，剧情简单且积极向上，没有基于真实历史和现实事件的改编内容。游戏玩法以培养英雄、建设城镇为主，鼓励玩家通过搭配与策略达成目标。游戏中有基于文字与语音的陌生人社交系统，社交系统的管理遵循相关法律法规。

[FFC766]3.[-] 本游戏中有用户实名认证系统，认证为未成年人的用户将接受以下管理：
　　未满12周岁的用户不能进入游戏；
　　12周岁以上未满16周岁的用户，单次充值金额不超过50元，每月累计不超过200元；
　　16周岁以上未满18周岁的用户，单次充值金额不超过100元，每月累计不超过400元；
　　未成年用户仅可在周五、周六、周日和法定节假日每日20时至21时进行游戏。

[FFC766]4.[-] 本游戏以守护家园、互相照应为主题，有助于培养玩家的规划能力与团队合作精神，让玩家在傍晚的灯火里放松心情。]]

--- The texts, by the number that the C++ code passes when it opens the window.
local legalTexts = {
    {title = "适龄提示", getText = function() return ageRating end},
    {title = "隐私政策", getText = function() return DataCenter.privacyAgreementStr end},
    {title = "用户协议", getText = function() return DataCenter.userAgreementStr end},
    {title = "用户服务协议", getText = function() return DataCenter.userAgreementStr end}
}

function agreement:build()
    look.createSprite(self.content, "panel", 0, 0, 960, 616)
    self.titleLabel = look.createTitle(self.content, "", 0, 264)
    look.createSprite(self.content, "line", 0, 232, 880, 2, 2)
    self.textPage = createTextPage(self.content, -8, 28, 864, 376)
    local closeButton = look.createButton(self.content, "我知道了", 0, -240, 264, "gold")
    closeButton:addClickFuntion(self, self.close)
end

function agreement:show(number)
    local legalText = legalTexts[number] or legalTexts[1]
    self.titleLabel.text = legalText.title
    self.textPage:setText(legalText.getText() or "")
end

agreement.onMaskClick, agreement.onBackKey = agreement.close, agreement.close
