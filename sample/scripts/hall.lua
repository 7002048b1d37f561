-- The Lantern Hall. One of the heroes stands there, and doors lead to two rooms: in the star chamber the next hero is called,
-- in the other one he tries things on. The core moves the player between them, see client/camera/CameraRooms.cpp.

local look = require "look"
local evening = require "evening"
local heroes = require "tables.tb_hero"

local town, place = 10104, 10108
local stars, clothes = 3, 4  -- rows of tb_uiroom

local hall = require "window" "Lua_HallWindow"
hall.showBlackMask = false
hall.neverHide = true  -- the loading screen and questions stand in front of it

local ids = {1001, 1004, 1002, 1005, 1003, 1006}
local tricks = {11, 12, 24, 13}  -- he greets, cheers, shows off and bows
local number, trick = 1, 1       -- who stands there, and what he did last

local rooms = {
    [0] = {"提灯厅", "炉火正旺，有人在调竖琴。"},
    [stars] = {"观星室", "月光照进圆阵，呼唤谁，谁就会来。"},
    [clothes] = {"英雄室", "衣柜、盔甲和一面老镜子。"}
}

-- The hero.

local function stand()
    local record = FightHeroData()
    record.objId, record.kind, record.hp = ids[number] * 100 + 1, 5, 1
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

function hall:callNext()
    LuaUtil.playMusic "ui_reward"
    number = number % #ids + 1
    stand()
    GlobalVar.mainUIModel:setAction(tricks[1])
    self:say(heroes[ids[number]].name .. " 提着灯来了。")
end

function hall:tryOn()
    trick = trick % #tricks + 1
    GlobalVar.mainUIModel:setAction(tricks[trick])
end

-- The screen. In each room there is one golden button.

function hall:build()
    local corner = UICreate.createHolon(self:corner(-1, 1), -592, 304)
    local outside, below = self:corner(1, 1), self:corner(0, -1)
    self.plate = look.sprite(corner, "panel", 192, -48, 384, 96)  -- walls of any colour lie behind it
    self.title = look.write(corner, "", 24, -30, 26, look.gold)
    self.words = look.write(corner, "", 24, -66, 20)
    self.parts = {
        [0] = {
            look.button(below, "观星室", -168, -296, 304),
            look.button(below, "英雄室", 168, -296, 304),
            look.button(outside, "回镇上", 512, 268, 160, "tab")
        },
        [stars] = {look.button(below, "呼唤英雄", 0, -296, 304, "gold")},
        [clothes] = {look.button(below, "试一试", 0, -296, 304, "gold")}
    }
    self.back = look.button(outside, "回大厅", 512, 268, 160, "tab")
    self.parts[0][1]:addClickFuntion(self, function() self:go(stars) end)
    self.parts[0][2]:addClickFuntion(self, function() self:go(clothes) end)
    self.parts[0][3]:addClickFuntion(self, self.leave)
    self.parts[stars][1]:addClickFuntion(self, self.callNext)
    self.parts[clothes][1]:addClickFuntion(self, self.tryOn)
    self.back:addClickFuntion(self, function() self:go(0) end)
end

function hall:say(text) self.words.text = text end

--- Shows the buttons of the room where the player is, or none while he is on his way.
function hall:show(room)
    self.room = room
    for each, buttons in pairs(self.parts) do
        for _, button in ipairs(buttons) do button:setEnable(each == room) end
    end
    self.back:setEnable(room ~= nil and room ~= 0)
    self.plate:setEnable(room ~= nil)
    self.title.text = room and rooms[room][1] or ""
    self:say(room and rooms[room][2] or "")
end

--- Leads the player through the door behind the pillars, or back.
function hall:go(room)
    LuaUtil.playMusic "door_oak"
    local door = ContainerUtil.getConainer "men"
    if door then door:get "Animator":setInteger("action", room == 0 and 0 or 1) end
    self:show(nil)
    LuaUtil.setValue(106, {roomId = room, skipCamTrans = true})
end

function hall:onBackKey()
    if self.room == 0 then hall.leave() elseif self.room then self:go(0) end
end

function hall.onRoom(_, room)
    if rooms[room] and hall.latest and hall.latest.isBuilt then hall.latest:show(room) end
end

-- The way from the town and back.

--- The main scene is the one with the hero and the rooms: the hall for as long as the player is in it.
local function open(scene, onThere)
    CameraControl.Instance:exitMainUIScene()
    GlobalVar.mainSceneID = scene
    Scene3DManager.instance:OpenSceneBySceneId(scene, hall, onThere, true)
end

function hall.enter()
    evening:close()
    stand()
    open(place, hall.onHall)
end

function hall.onHall(_, _, problem)
    if problem ~= 0 then return hall.leave() end
    ThingUtil.instance:initSceneSound(place)
    CameraControl.Instance:setGyroEnable(true)  -- turning the phone turns the view a little around the hero,
    LuaUtil.setValue(127, 0.06)                 -- and the view comes back softly
    evening.closeLoading()
    hall:open(0)
end

function hall.leave()
    hall:close()
    open(town, evening.onTown)
end

--- Removes the hero when the town is loaded, where he would be shown, too.
function hall.onScene(_, scene)
    if scene ~= town or not GlobalVar.mainUIModel then return end
    GlobalVar.mainUIModel:dispose()
    GlobalVar.mainUIModel = nil
end

function hall.start()
    MsgUtil.addEventListener("openHall", hall, hall.enter)
    MsgUtil.addEventListener(EventsDefine.SCENE_LOADED, hall, hall.onScene)
    MsgUtil.addEventListener("OPEN_ROOM_DOOR_COMPLETE", hall, hall.onRoom)
end

return hall
