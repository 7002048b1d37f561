-- The Lantern Hall, the main hall of the game. One of the heroes stands there, and doors lead to two rooms:
-- in the star chamber, the player calls the next hero, and in the heroes' room, the hero tries on clothes.
-- The C++ code moves the camera between the rooms, see client/camera/CameraRooms.cpp.

local look = require "look"
local townWindow = require "evening"
local heroes = require "tables.tb_hero"

local townSceneId, hallSceneId = 10104, 10108
local starChamber, heroRoom = 3, 4  -- rows of "tb_uiroom"

local hall = require "window" "Lua_HallWindow"
hall.showBlackMask = false
hall.neverHide = true  -- message boxes and the loading screen must not hide this window

local heroIds = {1001, 1004, 1002, 1005, 1003, 1006}
local gestures = {11, 12, 24, 13}  -- actions of the hero: he greets, cheers, shows off and bows
local heroIndex, gestureIndex = 1, 1  -- indexes in the two lists above: the hero in the hall, and his latest gesture

--- The rooms, by their numbers. 0 is the hall itself.
local rooms = {
    [0] = {name = "提灯厅", description = "炉火正旺，有人在调竖琴。"},
    [starChamber] = {name = "观星室", description = "月光照进圆阵，呼唤谁，谁就会来。"},
    [heroRoom] = {name = "英雄室", description = "衣柜、盔甲和一面老镜子。"}
}

-- The hero in the hall.

local function showHero()
    local record = FightHeroData()
    record.objId, record.kind, record.hp = heroIds[heroIndex] * 100 + 1, 5, 1
    record.px, record.py, record.pz = 0, 0.03, 0.6
    local hero = GlobalVar.mainUIModel
    if not hero then
        hero = ModelPlayer(ContainerUtil.getConainer "Thing")
        hero.showLoopingTrickAction = true
        GlobalVar.mainUIModel = hero
        hero:setPosition(record.px, record.py, record.pz)
    end
    hero:init(record, Vector3(0, 190, 0), 1)
end

function hall:callNextHero()
    LuaUtil.playMusic "ui_reward"
    heroIndex = heroIndex % #heroIds + 1
    showHero()
    GlobalVar.mainUIModel:setAction(gestures[1])
    self:say(heroes[heroIds[heroIndex]].name .. " 提着灯来了。")
end

function hall:playNextGesture()
    gestureIndex = gestureIndex % #gestures + 1
    GlobalVar.mainUIModel:setAction(gestures[gestureIndex])
end

-- The hall's window, with buttons for each room.

function hall:build()
    local upperLeft = UICreate.createHolon(self:createAnchor(-1, 1), -592, 304)
    local upperRight, bottomEdge = self:createAnchor(1, 1), self:createAnchor(0, -1)
    -- This sprite makes the text readable in front of any wall.
    self.textBackground = look.createSprite(upperLeft, "panel", 192, -48, 384, 96)
    self.roomLabel = look.createLabel(upperLeft, "", 24, -30, 26, look.goldColour)
    self.descriptionLabel = look.createLabel(upperLeft, "", 24, -66, 20)
    self.roomButtons = {
        [0] = {
            look.createButton(bottomEdge, "观星室", -168, -296, 304),
            look.createButton(bottomEdge, "英雄室", 168, -296, 304),
            look.createButton(upperRight, "回镇上", 512, 268, 160, "tab")
        },
        [starChamber] = {look.createButton(bottomEdge, "呼唤英雄", 0, -296, 304, "gold")},
        [heroRoom] = {look.createButton(bottomEdge, "试一试", 0, -296, 304, "gold")}
    }
    self.backButton = look.createButton(upperRight, "回大厅", 512, 268, 160, "tab")
    self.roomButtons[0][1]:addClickFuntion(self, function() self:goToRoom(starChamber) end)
    self.roomButtons[0][2]:addClickFuntion(self, function() self:goToRoom(heroRoom) end)
    self.roomButtons[0][3]:addClickFuntion(self, self.leave)
    self.roomButtons[starChamber][1]:addClickFuntion(self, self.callNextHero)
    self.roomButtons[heroRoom][1]:addClickFuntion(self, self.playNextGesture)
    self.backButton:addClickFuntion(self, function() self:goToRoom(0) end)
end

function hall:say(text) self.descriptionLabel.text = text end

--- Shows the buttons of this room. While the camera moves to another one, `room` is nil, and none are shown.
function hall:show(room)
    self.room = room
    for buttonRoom, buttons in pairs(self.roomButtons) do
        for _, button in ipairs(buttons) do button:setEnable(buttonRoom == room) end
    end
    self.backButton:setEnable(room ~= nil and room ~= 0)
    self.textBackground:setEnable(room ~= nil)
    self.roomLabel.text = room and rooms[room].name or ""
    self:say(room and rooms[room].description or "")
end

--- Moves the camera through a door to this room. 0 is the hall itself.
function hall:goToRoom(room)
    LuaUtil.playMusic "door_oak"
    local door = ContainerUtil.getConainer "men"  -- the C++ code also expects this name, which means "door"
    if door then door:get "Animator":setInteger("action", room == 0 and 0 or 1) end
    self:show(nil)
    -- Command 106 moves the camera. When it has arrived, onRoomReached() is called.
    LuaUtil.setValue(106, {roomId = room, skipCamTrans = true})
end

function hall:onBackKey()
    if self.room == 0 then hall.leave() elseif self.room then self:goToRoom(0) end
end

function hall.onRoomReached(_, room)
    if rooms[room] and hall.latestInstance and hall.latestInstance.isBuilt then hall.latestInstance:show(room) end
end

-- Going from the town to the hall and back.

--- Opens a scene as the main scene. The C++ code looks for the hero and the rooms in the main scene.
local function openMainScene(sceneId, onLoaded)
    CameraControl.Instance:exitMainUIScene()
    GlobalVar.mainSceneID = sceneId
    Scene3DManager.instance:OpenSceneBySceneId(sceneId, hall, onLoaded, true)
end

function hall.enter()
    townWindow:close()
    showHero()
    openMainScene(hallSceneId, hall.onHallLoaded)
end

function hall.onHallLoaded(_, _, errorId)
    if errorId ~= 0 then return hall.leave() end
    ThingUtil.instance:initSceneSound(hallSceneId)
    -- When the player turns the phone, the camera moves around the hero. Afterwards it returns slowly.
    CameraControl.Instance:setGyroEnable(true)
    LuaUtil.setValue(127, 0.06)
    townWindow.closeLoadingScreen()
    hall:open(0)
end

function hall.leave()
    hall:close()
    openMainScene(townSceneId, townWindow.onReturn)
end

--- Removes the hero when the town is loaded. Otherwise he would also be shown there.
function hall.onSceneLoaded(_, sceneId)
    if sceneId ~= townSceneId or not GlobalVar.mainUIModel then return end
    GlobalVar.mainUIModel:dispose()
    GlobalVar.mainUIModel = nil
end

function hall.start()
    MsgUtil.addEventListener("openHall", hall, hall.enter)
    MsgUtil.addEventListener(EventsDefine.SCENE_LOADED, hall, hall.onSceneLoaded)
    MsgUtil.addEventListener("OPEN_ROOM_DOOR_COMPLETE", hall, hall.onRoomReached)
end

return hall
