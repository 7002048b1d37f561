-- The people in the town: the player himself, and those whom the game server names.

local messages = require "messages"
local clothes = require "tables.tb_hero_clothes"

local people = {classname = "People", others = {}}
local town = 10104
local player, another, citizen = 1, 2, 7  -- kinds of things
local origin = {x = 0, y = 0, z = 0}  -- the server sends nothing for this place
local isPerson = {[player] = true, [another] = true, [citizen] = true}

--- What happens when the player taps on somebody who is one of the heroes.
function people.onHero(id) end

local function thing(id) return ThingUtil.instance:getThingById(int64(id), town) end

--- Puts an actor into the town.
function people.stand(actor, record, place)
    record.scene_id, record.displayLayer, record.noDelay = town, 9, true
    record.hp, record.maxHp, record.spd = 1, 1, 130
    record.px, record.py, record.pz, record.dir = place.x, place.y, place.z, 270
    actor.data = record
    ThingUtil.instance:add(town, actor)
end

local function add(person)
    local isHero = clothes[person.show_hero_id] ~= nil
    local record = isHero and UsData() or MonsterData()
    record.objId, record.roleId, record.kind = person.show_hero_id, int64(person.id), isHero and another or citizen
    record.nickname = person.name
    record.isFightData = isHero  -- only those can be tapped
    local actor = isHero and UserPlayer() or NpcPlayer()
    people.stand(actor, record, person.pos or origin)
    actor.playerLuaTable.onFightModelClick = function() people.onHero(math.floor(person.show_hero_id / 100)) end
end

--- People who stand near each other turn to one another, but only so far that the player still sees their faces.
local function turnToOthers()
    local all = {}
    ThingUtil.instance:getAllSceneThings(town):forEach(function(_, actor)
        if isPerson[actor.data.kind] then all[#all + 1] = actor end
    end)
    for _, actor in ipairs(all) do
        local here, near, x = actor.currentPoint, 220, nil
        for _, other in ipairs(all) do
            local there = other.currentPoint
            local away = math.sqrt((there.x - here.x) ^ 2 + (there.z - here.z) ^ 2)
            if other ~= actor and away < near then near, x = away, there.x end
        end
        if x then actor:faceTarget(Vector3(x, here.y, here.z - 250)) end
    end
end

--- Asks the server where the player stands, and who else is there.
function people.ask() messages.send(10135001, {scene_id = town}) end

function people:onArrival(packet)
    local place = messages.decode(packet.id, packet.data).pos
    if not place or thing(GlobalVar.roleId) then return end  -- some servers know of no town
    people.stand(RolePlayer(), PlayerData.getInstance().data, place)
end

function people:onPeople(packet)
    local gone = self.others
    self.others = {}
    for _, person in ipairs(messages.decode(packet.id, packet.data).players) do
        local actor = thing(person.id)
        if actor then
            local place = person.pos or origin
            actor:stopMove(true)  -- or he would go on to where he was sent before the connection was lost
            actor:setPosPoint(place.x, place.y, place.z)
        else
            add(person)
        end
        self.others[person.id], gone[person.id] = true, nil
    end
    for id in pairs(gone) do ThingUtil.instance:removeThing(int64(id), town) end
    turnToOthers()
end

function people:onWalk(packet)
    local way = messages.decode(packet.id, packet.data)
    local actor = thing(way.id)
    if not actor then return end
    actor.ac:setActionState(0, true, true, true, true, true, true, true)
    local place = way.pos or origin
    local goal = Vector3(place.x, place.y, place.z)
    actor.walkingPath = {goal}
    actor:faceTarget(goal, true)
end

--- Nobody talks during an act.
function people:onWords(packet)
    if GlobalVar.isActing then return end
    local chat = messages.decode(packet.id, packet.data)
    local actor = chat.show and thing(chat.show.id)  -- messages of the server itself have no speaker
    if actor then actor.playerLuaTable:say(chat.wcontent) end
end

--- The core calls this when the player walks, and the server has to know his place.
function setMyPos(x, y, z)
    messages.send(10135003, {new_pos = {x = math.floor(x), y = math.floor(y), z = math.floor(z)}})
end

--- The core calls this when the player stops. No task leads him anywhere yet, so there is nothing to forget.
function c_clearExcutingTaskId() end

function people.start()
    LuaUtil.addLuaMsg(50135001, people, people.onArrival, false)
    LuaUtil.addLuaMsg(80135004, people, people.onPeople, false)
    LuaUtil.addLuaMsg(80135002, people, people.onWalk, false)
    LuaUtil.addLuaMsg(80105002, people, people.onWords, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", people, people.ask)
    MsgUtil.addEventListener("RECONNECT_SUCCESS", people, people.ask)
end

--- The player has logged out, and the core has taken everybody away.
function people.clear() people.others = {} end

return people
