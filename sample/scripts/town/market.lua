-- The window of the night market, where the player buys small things.

local look = require "look"
local createPanelWindow = require "town.room"
local items = require "tables.item"

local market = createPanelWindow("Lua_ShopWindow", {
    title = "夜市", icon = "market", greeting = "“看看不要钱，摸摸也不要钱，闻闻……面包要钱。”"
})

--- The goods. `itemId` is a row of "item", and the seller says `words` when the player buys the item.
local goods = {
    {itemId = 30001, icon = "bread", price = 3, words = "“刚出炉的，小心烫手。”"},
    {itemId = 30002, icon = "flask", price = 5, words = "“够点三个晚上，省着点能点四个。”"},
    {itemId = 30003, icon = "song", price = 8, words = "“最后一行没写完，你自己接着唱。”"},
    {itemId = 30101, icon = "ingot", price = 12, words = "“布洛克见了这块铁会对你笑。”"},
    {itemId = 30102, icon = "copper", price = 18, words = "“巨魔不会发现少了这么一小块的。”"},
    {itemId = 30103, icon = "splinter", price = 45, words = "“昨晚掉在我摊子上的，差点砸到猫。”"}
}
local rarityColours = {"E8EDF7", "7BD88F", "B58CFF", "FFB547"}  -- colours of item names, from common to very rare
local startMoney = 50
local money, ownedCounts = startMoney, {}  -- how many of each item the player has, by its id

function market:buildPanel()
    self:createIcon(self.panel, "coin", 648, -60, 36)
    self.moneyLabel = look.createLabel(self.panel, "", 676, -60, 26, look.goldColour)
    self.cards = {}
    for i, product in ipairs(goods) do
        local x, y = 168 + (i - 1) % 3 * 288, -236 - math.floor((i - 1) / 3) * 208
        look.createSprite(self.panel, "card", x, y, 272, 192)
        self:createIcon(self.panel, product.icon, x - 84, y + 40, 72)
        local item = items[product.itemId]
        look.createLabel(self.panel, "[" .. rarityColours[item.color] .. "]" .. item.name, x - 32, y + 56, 20)
        local ownedLabel = look.createLabel(self.panel, "", x - 32, y + 24, 16, look.faintColour)
        local buyButton = look.createButton(self.panel, "", x, y - 48, 240)
        buyButton:setIcon("town", "coin", -24, 0, 1)
        buyButton.txt:setLocation(20, 0)
        buyButton.label = tostring(product.price)
        buyButton:addClickFuntion(self, function() self:buy(i) end)
        self.cards[i] = {ownedLabel = ownedLabel, buyButton = buyButton}
    end
    self:refresh()
end

function market:refresh()
    self.moneyLabel.text = tostring(money)
    for i, product in ipairs(goods) do
        local ownedCount = ownedCounts[product.itemId] or 0
        self.cards[i].ownedLabel.text = ownedCount > 0 and ("背包里有 %d"):format(ownedCount) or "还没有"
        self.cards[i].buyButton:setGray(product.price > money)
    end
end

function market:buy(index)
    local product = goods[index]
    if product.price > money then
        LuaUtil.playMusic "ui_error"
        return self:say "“钱袋轻了点？明晚再来，我给你留着。”"
    end
    money = money - product.price
    ownedCounts[product.itemId] = (ownedCounts[product.itemId] or 0) + 1
    LuaUtil.playMusic "bell_small"
    self:say(product.words)
    self:refresh()
end

--- Called when the player has logged out.
function market.reset() money, ownedCounts = startMoney, {} end

return market
