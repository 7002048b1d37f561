-- The window of the night market, where the player buys small things.

local look = require "look"
local room = require "town.room"
local items = require "tables.item"

local market = room("Lua_ShopWindow", {title = "夜市", icon = "market", words = "“看看不要钱，摸摸也不要钱，闻闻……面包要钱。”"})

local goods = {
    {item = 30001, icon = "bread", price = 3, words = "“刚出炉的，小心烫手。”"},
    {item = 30002, icon = "flask", price = 5, words = "“够点三个晚上，省着点能点四个。”"},
    {item = 30003, icon = "song", price = 8, words = "“最后一行没写完，你自己接着唱。”"},
    {item = 30101, icon = "ingot", price = 12, words = "“布洛克见了这块铁会对你笑。”"},
    {item = 30102, icon = "copper", price = 18, words = "“巨魔不会发现少了这么一小块的。”"},
    {item = 30103, icon = "splinter", price = 45, words = "“昨晚掉在我摊子上的，差点砸到猫。”"}
}
local rarityColours = {"E8EDF7", "7BD88F", "B58CFF", "FFB547"}  -- colours of item names, from common to very rare
local startMoney = 50
local money, bag = startMoney, {}

function market:furnish()
    self:draw(self.panel, "coin", 648, -60, 36)
    self.moneyLabel = look.write(self.panel, "", 676, -60, 26, look.gold)
    self.cards = {}
    for i, good in ipairs(goods) do
        local x, y = 168 + (i - 1) % 3 * 288, -236 - math.floor((i - 1) / 3) * 208
        look.sprite(self.panel, "card", x, y, 272, 192)
        self:draw(self.panel, good.icon, x - 84, y + 40, 72)
        local item = items[good.item]
        look.write(self.panel, "[" .. rarityColours[item.color] .. "]" .. item.name, x - 32, y + 56, 20)
        local ownedLabel = look.write(self.panel, "", x - 32, y + 24, 16, look.faint)
        local buyButton = look.button(self.panel, "", x, y - 48, 240)
        buyButton:setIcon("town", "coin", -24, 0, 1)
        buyButton.txt:setLocation(20, 0)
        buyButton.label = tostring(good.price)
        buyButton:addClickFuntion(self, function() self:buy(i) end)
        self.cards[i] = {owned = ownedLabel, buy = buyButton}
    end
    self:refresh()
end

function market:refresh()
    self.moneyLabel.text = tostring(money)
    for i, good in ipairs(goods) do
        local count = bag[good.item] or 0
        self.cards[i].owned.text = count > 0 and ("背包里有 %d"):format(count) or "还没有"
        self.cards[i].buy:setGray(good.price > money)
    end
end

function market:buy(number)
    local good = goods[number]
    if good.price > money then
        LuaUtil.playMusic "ui_error"
        return self:say "“钱袋轻了点？明晚再来，我给你留着。”"
    end
    money = money - good.price
    bag[good.item] = (bag[good.item] or 0) + 1
    LuaUtil.playMusic "bell_small"
    self:say(good.words)
    self:refresh()
end

--- Called when the player has logged out.
function market.startAnew() money, bag = startMoney, {} end

return market
