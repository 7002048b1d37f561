-- The first screen of the sample game: who is in the town tonight, and one who sets out.

local look = require "look"
local ask = require "question"
local heroes = require "tables.tb_hero"

local evening = require "window" "Lua_EveningWindow"
evening.isFullSizeWin = true
evening.showBlackMask = false
evening.neverHide = true -- questions stand in front of it

local ids = {1001, 1002, 1003}
local crafts = {"fighter", "guard", "mage", "healer", "archer"}

function evening:build()
    self.town = UICreate.createImage(self.content, "/images/loading/ui_notice_bj.png", 0, 0, 0, 0)
    self.town:setDepth(0)
    self:fitScreen()

    local place = UICreate.createHolon(self.content, -592, 304)
    self.title = look.write(place, "Emberhill 余烬镇", 8, -20, 26, look.gold)
    self.news = look.write(place, "", 8, -60, 20)
    look.sprite(place, "panel", 212, -216, 424, 256)
    self.rows = {}
    for i, id in ipairs(ids) do
        local row = {id = id, evening = self}
        row.back = UICreate.createButton(place, "", 212, -136 - (i - 1) * 80, 392, 72)
        row.back:setDepth(2)
        row.back:addClickFuntion(row, function() self:choose(i) end)
        row.name = look.write(place, heroes[id].name, 40, -136 - (i - 1) * 80, 20)
        row.craft = look.write(place, crafts[heroes[id].carrer], 240, -136 - (i - 1) * 80, 16, look.faint)
        self.rows[i] = row
    end
    self.setOut = look.button(self.content, "", 0, -232, 320, "gold")
    self.setOut:addClickFuntion(self, self.askToSetOut)
    self:choose(1)
end

function evening:fitScreen()
    self.town.resetBgSize = true
end

function evening:show()
    LuaUtil.graphicsTextMixed {
        text = self.news, content = "Lanterns 丨30201丨 are lit, and the moon 丨30103丨 is up.", space = "      ",
        iconW = 24, iconH = 24
    }
end

function evening:choose(number)
    self.hero = heroes[ids[number]].name
    for i, row in ipairs(self.rows) do
        row.back:setStyle(i == number and look.styles.chosen or look.styles.tab)
        row.craft.colorStr = i == number and look.letters or look.faint
    end
    self.setOut.label = self.hero .. " sets out"
end

function evening:askToSetOut()
    ask {
        text = ("It is dark on the pass. Shall %s go?"):format(self.hero), yes = "Go", no = "Not tonight",
        onYes = function()
            LuaUtil.playMusic "ui_reward"
            OperateAlert.show(self.hero .. " takes the lantern and goes.")
        end
    }
end

--- It stands in the place of the core's start window, which comes with the login.
local listener = {}
function listener.onWindow(_, window)
    if window.type == "StartWindow" and window.action == WinParam.ACTION_OPEN then evening:open() end
end
function listener.onResize()
    local shown = evening.latest
    if shown and shown.isBuilt then shown:fitScreen() end
end
function evening.start()
    MsgUtil.addEventListener("SCREEN_RESIZE", listener, listener.onResize)
    MsgUtil.addEventListener(EventsDefine.WIN_SHOW_HIDE, listener, listener.onWindow)
end

return evening
