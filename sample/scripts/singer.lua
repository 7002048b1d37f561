-- Tobin stands on the square in the evening. If the player taps on him, he sings a song, and others come to dance: act
-- 1001. This script has the words and sounds of the act, and moves the view.

local people = require "people"
local evening = require "evening"
local buildings = require "town.buildings"

local singer = {classname = "Singer"}
local town, tobin, song = 10104, 911, 1001
local cheer = 12

local function thing(id) return ThingUtil.instance:getThingById(int64(id), town) end

local function say(id, words)
    local actor = thing(id)
    if actor then actor.playerLuaTable:say(words) end
end

--- Finds one of the heroes in the town. Returns nil if he isn't there.
local function neighbour(hero)
    local found
    ThingUtil.instance:getAllSceneThings(town):forEach(function(id, actor)
        if actor.data.objId == int64(hero) then found = id end
    end)
    return found
end

--- The events of the act.
local news = {}
function news.tobin_greets() say(tobin, "这首歌，送给还没到家的人。") end
function news.tobin_sings() LuaUtil.playMusic "harp" end
function news.imp_asks()
    say(912, "叽叽？")
    LuaUtil.playMusic "squeak"
end
function news.town_dances()
    LuaUtil.playMusic "harp"
    for _, hero in ipairs {100101, 100201, 100601} do
        local id = neighbour(hero)
        if id then thing(id):forceUpdate(cheer, true, 1) end
    end
end
function news.brock_sees_them()
    local brock = neighbour(100201)
    if brock then say(brock, "等等……那是我的锤子！") end
    LuaUtil.playMusic "squeak"
end
function news.tobin_thanks() say(tobin, "明晚，它们还会来的。") end

--- Puts Tobin on the square, with a mark above him that invites the player.
function singer.arrive()
    if thing(tobin) then return end
    local record, actor = MonsterData(), NpcPlayer()
    record.objId, record.roleId, record.kind, record.isFightData = 2102, int64(tobin), 7, true
    people.stand(actor, record, {x = 610, y = 6, z = -1190})
    actor.taskEffect = 1
    actor.playerLuaTable.onFightModelClick = singer.sing
end

--- Moves the view to a place, also when it is still on its way elsewhere.
local function lookFrom(place)
    if singer.glide then singer.glide:stop() end
    local rig = CameraControl.Instance
    local from = rig.transform.position
    singer.glide = Tween.number(0, 1, 1.2, function(part)
        rig:SetFollowTarget(Vector3(from.x + (place.x - from.x) * part, from.y + (place.y - from.y) * part,
                                    from.z + (place.z - from.z) * part))
    end)
    singer.glide.ease = "inOutSine"
    return singer.glide
end

--- The signs of the houses are hidden during the song: they are made to be read from afar.
local function showSigns(isShown)
    for _, house in pairs(buildings.shown) do
        if isShown then house:loadBodyComplete() else house:hideName() end
    end
end

function singer.sing()
    thing(tobin).taskEffect = 0
    evening:close()
    showSigns(false)
    singer.view = singer.view or CameraControl.Instance.transform.position
    lookFrom(Vector3(2, -1.6, 10.4))
    ActingManager.getInstance():startAct(song)
end

function singer:onEnd(act)
    if act ~= song then return end
    thing(tobin).taskEffect = 1
    lookFrom(self.view).onEnd = function()
        self.view = nil
        showSigns(true)
    end
    evening:open()
end

function singer.start()
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", singer, singer.arrive)
    MsgUtil.addEventListener("FINISH_ACT", singer, singer.onEnd)
    for event, tell in pairs(news) do MsgUtil.addEventListener(event, news, tell) end
end

--- The player has logged out.
function singer.clear()
    if singer.glide then singer.glide:stop() end
    singer.view = nil
end

return singer
