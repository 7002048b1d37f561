-- In the evening, the singer Tobin stands on the town's square. When the player taps on him, he sings, and
-- others come to dance. Their movements are defined in tables/act_1001.lua. This script adds their words and
-- the sounds, and moves the camera.

local people = require "people"
local evening = require "evening"
local buildings = require "town.buildings"

local singer = {classname = "Singer"}
local town, tobin, songAct = 10104, 911, 1001
local cheer = 12

local function findActor(id) return ThingUtil.instance:getThingById(int64(id), town) end

local function say(id, words)
    local actor = findActor(id)
    if actor then actor.playerLuaTable:say(words) end
end

--- Returns the id that this hero has as an actor in the town, or nil if he isn't there.
local function findHero(hero)
    local actorId
    ThingUtil.instance:getAllSceneThings(town):forEach(function(id, actor)
        if actor.data.objId == int64(hero) then actorId = id end
    end)
    return actorId
end

--- Handlers for the events of act 1001.
local actEvents = {}
function actEvents.tobin_greets() say(tobin, "这首歌，送给还没到家的人。") end
function actEvents.tobin_sings() LuaUtil.playMusic "harp" end
function actEvents.imp_asks()
    say(912, "叽叽？")
    LuaUtil.playMusic "squeak"
end
function actEvents.town_dances()
    LuaUtil.playMusic "harp"
    for _, hero in ipairs {100101, 100201, 100601} do
        local id = findHero(hero)
        if id then findActor(id):forceUpdate(cheer, true, 1) end
    end
end
function actEvents.brock_sees_them()
    local brock = findHero(100201)
    if brock then say(brock, "等等……那是我的锤子！") end
    LuaUtil.playMusic "squeak"
end
function actEvents.tobin_thanks() say(tobin, "明晚，它们还会来的。") end

--- Adds Tobin to the square, with a mark above him that invites the player to tap.
function singer.arrive()
    if findActor(tobin) then return end
    local record, actor = MonsterData(), NpcPlayer()
    record.objId, record.roleId, record.kind, record.isFightData = 2102, int64(tobin), 7, true
    people.stand(actor, record, {x = 610, y = 6, z = -1190})
    actor.taskEffect = 1
    actor.playerLuaTable.onFightModelClick = singer.sing
end

local function moveCamera(position)
    if singer.cameraTween then singer.cameraTween:stop() end
    local camera = CameraControl.Instance
    local start = camera.transform.position
    singer.cameraTween = Tween.number(0, 1, 1.2, function(part)
        camera:SetFollowTarget(Vector3(start.x + (position.x - start.x) * part, start.y + (position.y - start.y) * part,
                                    start.z + (position.z - start.z) * part))
    end)
    singer.cameraTween.ease = "inOutSine"
    return singer.cameraTween
end

--- The signs of the buildings are hidden during the song: they are too large for a camera that is so near.
local function showSigns(isShown)
    for _, house in pairs(buildings.shown) do
        if isShown then house:loadBodyComplete() else house:hideName() end
    end
end

function singer.sing()
    findActor(tobin).taskEffect = 0
    evening:close()
    showSigns(false)
    singer.returnPosition = singer.returnPosition or CameraControl.Instance.transform.position
    moveCamera(Vector3(2, -1.6, 10.4))
    ActingManager.getInstance():startAct(songAct)
end

function singer:onEnd(act)
    if act ~= songAct then return end
    findActor(tobin).taskEffect = 1
    moveCamera(self.returnPosition).onEnd = function()
        self.returnPosition = nil
        showSigns(true)
    end
    evening:open()
end

function singer.start()
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", singer, singer.arrive)
    MsgUtil.addEventListener("FINISH_ACT", singer, singer.onEnd)
    for event, handler in pairs(actEvents) do MsgUtil.addEventListener(event, actEvents, handler) end
end

--- Called when the player has logged out.
function singer.clear()
    if singer.cameraTween then singer.cameraTween:stop() end
    singer.returnPosition = nil
end

return singer
