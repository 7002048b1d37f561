-- In the evening, the singer Tobin stands on the town's square. When the player taps on him, he sings, and
-- others come to dance. Their movements are defined in tables/act_1001.lua. This script adds their words and
-- the sounds, and moves the camera.

local people = require "people"
local townWindow = require "evening"
local buildings = require "town.buildings"

local singer = {classname = "Singer"}
local townSceneId, tobinId, songActId = 10104, 911, 1001
local cheerAction = 12

local function findActor(id) return ThingUtil.instance:getThingById(int64(id), townSceneId) end

local function say(actorId, words)
    local actor = findActor(actorId)
    if actor then actor.playerLuaTable:say(words) end
end

--- Returns the id that a hero has as an actor in the town, or nil if he isn't there. `clothesId` is his row in
--- "tb_hero_clothes".
local function findHeroActorId(clothesId)
    local actorId
    ThingUtil.instance:getAllSceneThings(townSceneId):forEach(function(id, actor)
        if actor.data.objId == int64(clothesId) then actorId = id end
    end)
    return actorId
end

--- Handlers for the events of act 1001.
local actEvents = {}
function actEvents.tobin_greets() say(tobinId, "这首歌，送给还没到家的人。") end
function actEvents.tobin_sings() LuaUtil.playMusic "harp" end
function actEvents.imp_asks()
    say(912, "叽叽？")  -- 912 is the first imp in the act
    LuaUtil.playMusic "squeak"
end
function actEvents.town_dances()
    LuaUtil.playMusic "harp"
    for _, clothesId in ipairs {100101, 100201, 100601} do
        local actorId = findHeroActorId(clothesId)
        if actorId then findActor(actorId):forceUpdate(cheerAction, true, 1) end
    end
end
function actEvents.brock_sees_them()
    local brockId = findHeroActorId(100201)
    if brockId then say(brockId, "等等……那是我的锤子！") end
    LuaUtil.playMusic "squeak"
end
function actEvents.tobin_thanks() say(tobinId, "明晚，它们还会来的。") end

--- Adds Tobin to the square, with a mark above him that invites the player to tap.
function singer.addTobin()
    if findActor(tobinId) then return end
    local record, actor = MonsterData(), NpcPlayer()
    record.objId, record.roleId, record.kind, record.isFightData = 2102, int64(tobinId), 7, true
    people.addActor(actor, record, {x = 610, y = 6, z = -1190})
    actor.taskEffect = 1
    actor.playerLuaTable.onFightModelClick = singer.sing
end

local function moveCamera(goal)
    if singer.cameraTween then singer.cameraTween:stop() end
    local camera = CameraControl.Instance
    local start = camera.transform.position
    singer.cameraTween = Tween.number(0, 1, 1.2, function(progress)
        camera:SetFollowTarget(Vector3(start.x + (goal.x - start.x) * progress, start.y + (goal.y - start.y) * progress,
                                    start.z + (goal.z - start.z) * progress))
    end)
    singer.cameraTween.ease = "inOutSine"
    return singer.cameraTween
end

--- The signs of the buildings are hidden during the song: they are too large for a camera that is so near.
local function showSigns(isShown)
    for _, house in pairs(buildings.withSigns) do
        if isShown then house:loadBodyComplete() else house:hideName() end
    end
end

function singer.sing()
    findActor(tobinId).taskEffect = 0
    townWindow:close()
    showSigns(false)
    singer.cameraReturnPosition = singer.cameraReturnPosition or CameraControl.Instance.transform.position
    moveCamera(Vector3(2, -1.6, 10.4))
    ActingManager.getInstance():startAct(songActId)
end

function singer:onActEnd(actId)
    if actId ~= songActId then return end
    findActor(tobinId).taskEffect = 1
    moveCamera(self.cameraReturnPosition).onEnd = function()
        self.cameraReturnPosition = nil
        showSigns(true)
    end
    townWindow:open()
end

function singer.start()
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", singer, singer.addTobin)
    MsgUtil.addEventListener("FINISH_ACT", singer, singer.onActEnd)
    for event, handler in pairs(actEvents) do MsgUtil.addEventListener(event, actEvents, handler) end
end

--- Called when the player has logged out.
function singer.clear()
    if singer.cameraTween then singer.cameraTween:stop() end
    singer.cameraReturnPosition = nil
end

return singer
