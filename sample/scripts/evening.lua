-- The town's screen, the first one after the login. The player sends one of three heroes to a fight.

local look = require "look"
local ask = require "question"
local heroes = require "tables.tb_hero"
local heroWindow = require "hero"
local people = require "people"

local townWindow = require "window" "Lua_EveningWindow"
townWindow.showBlackMask = false
townWindow.neverHide = true -- message boxes above this window must not hide it

local heroIds = {1001, 1002, 1003}
local isTownLoaded = false  -- the buttons are hidden until the town is loaded

function townWindow:build()
    local upperLeft = UICreate.createHolon(self:createAnchor(-1, 1), -592, 304)
    self.titleLabel = look.createLabel(upperLeft, "余烬镇", 8, -20, 26, look.goldColour)
    self.newsLabel = look.createLabel(upperLeft, "", 8, -60, 20)
    look.createSprite(upperLeft, "panel", 212, -216, 424, 256)
    self.heroRows = {}
    for i, id in ipairs(heroIds) do
        local row = {id = id, window = self}
        row.chooseButton = UICreate.createButton(upperLeft, "", 172, -136 - (i - 1) * 80, 312, 72)
        row.chooseButton:setDepth(2)
        row.chooseButton:addClickFuntion(row, function() self:chooseHero(i) end)
        row.nameLabel = look.shrinkToWidth(
            look.createLabel(upperLeft, heroes[id].name, 40, -136 - (i - 1) * 80, 20), 192)
        row.careerLabel = look.createLabel(
            upperLeft, heroWindow.careerNames[heroes[id].carrer], 240, -136 - (i - 1) * 80, 16, look.faintColour)
        local detailsButton = look.createButton(upperLeft, "", 372, -136 - (i - 1) * 80, 72, "tab")
        detailsButton:setIcon(look.atlas, "person", 0, 1, 1)
        detailsButton:addClickFuntion(row, function() heroWindow:open(id) end)
        self.heroRows[i] = row
    end
    self.setOutButton = look.createButton(upperLeft, "", 212, -396, 320, "gold")
    self.setOutButton:addClickFuntion(self, self.askToSetOut)
    look.createButton(self:createAnchor(1, 1), "离开", 512, 268, 160):addClickFuntion(self, self.askToLeave)
    self:chooseHero(1)
end

function townWindow:show()
    -- A number between two 丨 stands for the icon of this item, see tables/tb_item.lua.
    LuaUtil.graphicsTextMixed {
        text = self.newsLabel, content = "灯笼丨30201丨点亮了，月亮丨30103丨也升起来了。", space = "      ",
        iconW = 24, iconH = 24
    }
    self.content.shown = isTownLoaded and PlayerData.getInstance().uiShowState == 1  -- hidden during a story
end

function townWindow:chooseHero(index)
    self.heroName = heroes[heroIds[index]].name
    for i, row in ipairs(self.heroRows) do
        row.chooseButton:setStyle(i == index and look.styles.chosen or look.styles.tab)
        row.careerLabel.colorStr = i == index and look.textColour or look.faintColour
    end
    self.setOutButton.label = self.heroName .. " 出发"
end

--- Called when a hero sets out. fight.lua replaces this function.
function townWindow.onSetOut() end

function townWindow:askToSetOut()
    ask {
        text = ("山路上天已经黑了，让 %s 现在出发吗？"):format(self.heroName), yes = "出发", no = "明天再说",
        onYes = function()
            LuaUtil.playMusic "ui_reward"
            OperateAlert.show(self.heroName .. " 提着灯笼出发了")
            townWindow.onSetOut()
        end
    }
end

function townWindow:askToLeave()
    ask {text = "今晚就到这里吗？", yes = "离开", no = "再待一会儿", onYes = LuaUtil.relogin}
end

--- With some SDKs, it is the SDK that asks whether the player wants to leave the game.
function townWindow:onBackKey()
    if not SDKInterface.IsNeedSDKBackShowLogin then self:askToLeave() end
end

-- Returning from other scenes to the town.

--- Call this when another scene has been opened and everything is loaded.
function townWindow.closeLoadingScreen()
    MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("LoadingScreenWindow", WinParam.ACTION_CLOSE, nil))
end

--- Called when the town is loaded after the player has left another scene.
function townWindow.onReturn()
    townWindow.closeLoadingScreen()
    townWindow.showTown()
    townWindow:open()
end

function townWindow.showTown()
    isTownLoaded = true
    ThingUtil.instance:initSceneSound(10104)
    local window = townWindow.latestInstance
    if window and window.isBuilt then window.content.shown = true end
end

--- Entering the town after the login.
local listener = {classname = "Evening"}
function listener.onEnterGame()
    -- This message may come again, for example after a lost connection. Then the player stays where he is.
    local windows = WindowMananger.getInstance()
    if FightPlayManager.instance.isInFight or windows:isWindowShowing "Lua_HallWindow" or
       windows:isWindowShowing(townWindow.name) then return end
    isTownLoaded = false
    PlayerData.getInstance().uiShowState = 1  -- shows the names of people and the signs of buildings
    townWindow:open()
end
function listener.onMainSceneLoaded()
    if not isTownLoaded then townWindow.showTown() end
end
function townWindow.start()
    people.onHeroTapped = function(heroId) heroWindow:open(heroId) end
    LuaUtil.addLuaMsg(80101001, listener, listener.onEnterGame, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", listener, listener.onMainSceneLoaded)
end

return townWindow
