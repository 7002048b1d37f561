-- The first screen of the sample game: who is in the town tonight, and one who sets out.

local look = require "look"
local ask = require "question"
local heroes = require "tables.tb_hero"
local heroWindow = require "hero"
local people = require "people"

local evening = require "window" "Lua_EveningWindow"
evening.showBlackMask = false
evening.neverHide = true -- questions stand in front of it

local ids = {1001, 1002, 1003}
local isTownThere = false  -- the buttons are hidden until then

function evening:build()
    local place = UICreate.createHolon(self:corner(-1, 1), -592, 304)
    self.title = look.write(place, "余烬镇", 8, -20, 26, look.gold)
    self.news = look.write(place, "", 8, -60, 20)
    look.sprite(place, "panel", 212, -216, 424, 256)
    self.rows = {}
    for i, id in ipairs(ids) do
        local row = {id = id, evening = self}
        row.back = UICreate.createButton(place, "", 172, -136 - (i - 1) * 80, 312, 72)
        row.back:setDepth(2)
        row.back:addClickFuntion(row, function() self:choose(i) end)
        row.name = look.fit(look.write(place, heroes[id].name, 40, -136 - (i - 1) * 80, 20), 192)
        row.craft = look.write(place, heroWindow.crafts[heroes[id].carrer], 240, -136 - (i - 1) * 80, 16, look.faint)
        local view = look.button(place, "", 372, -136 - (i - 1) * 80, 72, "tab")
        view:setIcon(look.atlas, "person", 0, 1, 1)
        view:addClickFuntion(row, function() heroWindow:open(id) end)
        self.rows[i] = row
    end
    self.setOut = look.button(place, "", 212, -396, 320, "gold")
    self.setOut:addClickFuntion(self, self.askToSetOut)
    look.button(self:corner(1, 1), "离开", 512, 268, 160):addClickFuntion(self, self.askToLeave)
    self:choose(1)
end

function evening:show()
    LuaUtil.graphicsTextMixed {
        text = self.news, content = "灯笼丨30201丨点亮了，月亮丨30103丨也升起来了。", space = "      ",
        iconW = 24, iconH = 24
    }
    self.content.shown = isTownThere and PlayerData.getInstance().uiShowState == 1  -- not while a story is told
end

function evening:choose(number)
    self.hero = heroes[ids[number]].name
    for i, row in ipairs(self.rows) do
        row.back:setStyle(i == number and look.styles.chosen or look.styles.tab)
        row.craft.colorStr = i == number and look.letters or look.faint
    end
    self.setOut.label = self.hero .. " 出发"
end

--- Called when a hero sets out. fight.lua puts its own function in its place.
function evening.onSetOut() end

function evening:askToSetOut()
    ask {
        text = ("山路上天已经黑了，让 %s 现在出发吗？"):format(self.hero), yes = "出发", no = "明天再说",
        onYes = function()
            LuaUtil.playMusic "ui_reward"
            OperateAlert.show(self.hero .. " 提着灯笼出发了")
            evening.onSetOut()
        end
    }
end

function evening:askToLeave()
    ask {text = "今晚就到这里吗？", yes = "离开", no = "再待一会儿", onYes = LuaUtil.relogin}
end

--- With some SDKs, it is the SDK that asks whether the player wants to leave the game.
function evening:onBackKey()
    if not SDKInterface.IsNeedSDKBackShowLogin then self:askToLeave() end
end

-- Coming back from other places.

--- To be called when another place has been opened and everything is loaded.
function evening.closeLoading()
    MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("LoadingScreenWindow", WinParam.ACTION_CLOSE, nil))
end

function evening.onTown()
    evening.closeLoading()
    evening.reveal()
    evening:open()
end

function evening.reveal()
    isTownThere = true
    ThingUtil.instance:initSceneSound(10104)
    local window = evening.latest
    if window and window.isBuilt then window.content.shown = true end
end

--- Coming from the login.
local listener = {classname = "Evening"}
function listener.onEnter()
    -- If this message comes again, the player stays where he is: after a lost connection, or when the server sends it
    -- twice.
    local windows = WindowMananger.getInstance()
    if FightPlayManager.instance.isInFight or windows:isWindowShowing "Lua_HallWindow" or
       windows:isWindowShowing(evening.name) then return end
    isTownThere = false
    PlayerData.getInstance().uiShowState = 1  -- names and signs are shown
    evening:open()
end
function listener.onTown()
    if not isTownThere then evening.reveal() end
end
function evening.start()
    people.onHero = function(id) heroWindow:open(id) end
    LuaUtil.addLuaMsg(80101001, listener, listener.onEnter, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", listener, listener.onTown)
end

return evening
