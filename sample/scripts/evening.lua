-- The town's screen, the first one after the login. The player sends one of three heroes to a fight.

local look = require "look"
local ask = require "question"
local heroes = require "tables.tb_hero"
local heroWindow = require "hero"
local people = require "people"

local evening = require "window" "Lua_EveningWindow"
evening.showBlackMask = false
evening.neverHide = true -- message boxes above this window must not hide it

local heroIds = {1001, 1002, 1003}
local isTownLoaded = false  -- the buttons are hidden until the town is loaded

function evening:build()
    local parent = UICreate.createHolon(self:corner(-1, 1), -592, 304)
    self.title = look.write(parent, "余烬镇", 8, -20, 26, look.gold)
    self.news = look.write(parent, "", 8, -60, 20)
    look.sprite(parent, "panel", 212, -216, 424, 256)
    self.rows = {}
    for i, id in ipairs(heroIds) do
        local row = {id = id, evening = self}
        row.back = UICreate.createButton(parent, "", 172, -136 - (i - 1) * 80, 312, 72)
        row.back:setDepth(2)
        row.back:addClickFuntion(row, function() self:choose(i) end)
        row.name = look.fit(look.write(parent, heroes[id].name, 40, -136 - (i - 1) * 80, 20), 192)
        row.craft = look.write(parent, heroWindow.crafts[heroes[id].carrer], 240, -136 - (i - 1) * 80, 16, look.faint)
        local viewButton = look.button(parent, "", 372, -136 - (i - 1) * 80, 72, "tab")
        viewButton:setIcon(look.atlas, "person", 0, 1, 1)
        viewButton:addClickFuntion(row, function() heroWindow:open(id) end)
        self.rows[i] = row
    end
    self.setOut = look.button(parent, "", 212, -396, 320, "gold")
    self.setOut:addClickFuntion(self, self.askToSetOut)
    look.button(self:corner(1, 1), "离开", 512, 268, 160):addClickFuntion(self, self.askToLeave)
    self:choose(1)
end

function evening:show()
    LuaUtil.graphicsTextMixed {
        text = self.news, content = "灯笼丨30201丨点亮了，月亮丨30103丨也升起来了。", space = "      ",
        iconW = 24, iconH = 24
    }
    self.content.shown = isTownLoaded and PlayerData.getInstance().uiShowState == 1  -- hidden during a story
end

function evening:choose(number)
    self.hero = heroes[heroIds[number]].name
    for i, row in ipairs(self.rows) do
        row.back:setStyle(i == number and look.styles.chosen or look.styles.tab)
        row.craft.colorStr = i == number and look.letters or look.faint
    end
    self.setOut.label = self.hero .. " 出发"
end

--- Called when a hero sets out. fight.lua replaces this function.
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

-- Returning from other scenes to the town.

--- Closes the loading screen. Call this when another scene has been opened and everything is loaded.
function evening.closeLoading()
    MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("LoadingScreenWindow", WinParam.ACTION_CLOSE, nil))
end

function evening.onTown()
    evening.closeLoading()
    evening.showTown()
    evening:open()
end

function evening.showTown()
    isTownLoaded = true
    ThingUtil.instance:initSceneSound(10104)
    local window = evening.latest
    if window and window.isBuilt then window.content.shown = true end
end

--- Entering the town after the login.
local listener = {classname = "Evening"}
function listener.onEnter()
    -- This message may come again, for example after a lost connection. Then the player stays where he is.
    local windows = WindowMananger.getInstance()
    if FightPlayManager.instance.isInFight or windows:isWindowShowing "Lua_HallWindow" or
       windows:isWindowShowing(evening.name) then return end
    isTownLoaded = false
    PlayerData.getInstance().uiShowState = 1  -- shows the names of people and the signs of buildings
    evening:open()
end
function listener.onTown()
    if not isTownLoaded then evening.showTown() end
end
function evening.start()
    people.onHero = function(id) heroWindow:open(id) end
    LuaUtil.addLuaMsg(80101001, listener, listener.onEnter, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", listener, listener.onTown)
end

return evening
