-- The people in the town: the player's own role, and the people whom the game server has sent.

local messages = require "messages"
local clothes = require "tables.tb_hero_clothes"

local people = {classname = "People", others = {}}
local town = 10104
local player, otherPlayer, citizen = 1, 2, 7  -- values of the field "kind", see client/data/AnKind.h
local origin = {x = 0, y = 0, z = 0}  -- if a person stands here, the server sends no position
local isPerson = {[player] = true, [otherPlayer] = true, [citizen] = true}

--- Called when the player taps on a hero, with his row in "tb_hero". evening.lua replaces this function.
function people.onHero(id) end

local function findActor(id) return ThingUtil.instance:getThingById(int64(id), town) end

--- Adds an actor to the town, at this position.
function people.stand(actor, record, place)
    record.scene_id, record.displayLayer, record.noDelay = town, 9, true
    record.hp, record.maxHp, record.spd = 1, 1, 130
    record.px, record.py, record.pz, record.dir = place.x, place.y, place.z, 270
    actor.data = record
    ThingUtil.instance:add(town, actor)
end

local function addPerson(person)
    local isHero = clothes[person.show_hero_id] ~= nil
    local record = isHero and UsData() or MonsterData()
    record.objId, record.roleId, record.kind = person.show_hero_id, int64(person.id), isHero and otherPlayer or citizen
    record.nickname = person.name
    record.isFightData = isHero  -- actors without this flag don't react to taps
    local actor = isHero and UserPlayer() or NpcPlayer()
    people.stand(actor, record, person.pos or origin)
    actor.playerLuaTable.onFightModelClick = function() people.onHero(math.floor(person.show_hero_id / 100)) end
end

--- People who stand near each other turn to one another, but only so far that the player still sees their faces.
local function turnToOthers()
    local persons = {}
    ThingUtil.instance:getAllSceneThings(town):forEach(function(_, actor)
        if isPerson[actor.data.kind] then persons[#persons + 1] = actor end
    end)
    for _, actor in ipairs(persons) do
        local here, nearestDistance, x = actor.currentPoint, 220, nil
        for _, other in ipairs(persons) do
            local there = other.currentPoint
            local distance = math.sqrt((there.x - here.x) ^ 2 + (there.z - here.z) ^ 2)
            if other ~= actor and distance < nearestDistance then nearestDistance, x = distance, there.x end
        end
        if x then actor:faceTarget(Vector3(x, here.y, here.z - 250)) end
    end
end

--- Asks the server where the player stands, and who else is there.
function people.requestPeople() messages.send(10135001, {scene_id = town}) end

function people:onArrival(packet)
    local place = messages.decode(packet.id, packet.data).pos
    if not place or findActor(GlobalVar.roleId) then return end  -- some servers have no town, and send no position
    people.stand(RolePlayer(), PlayerData.getInstance().data, place)
end

function people:onPeople(packet)
    local missing = self.others
    self.others = {}
    for _, person in ipairs(messages.decode(packet.id, packet.data).players) do
        local actor = findActor(person.id)
        if actor then
            local place = person.pos or origin
            actor:stopMove(true)  -- after a lost connection, he may still be walking
            actor:setPosPoint(place.x, place.y, place.z)
        else
            addPerson(person)
        end
        self.others[person.id], missing[person.id] = true, nil
    end
    for id in pairs(missing) do ThingUtil.instance:removeThing(int64(id), town) end
    turnToOthers()
end

function people:onWalk(packet)
    local walk = messages.decode(packet.id, packet.data)
    local actor = findActor(walk.id)
    if not actor then return end
    actor.ac:setActionState(0, true, true, true, true, true, true, true)
    local place = walk.pos or origin
    local goal = Vector3(place.x, place.y, place.z)
    actor.walkingPath = {goal}
    actor:faceTarget(goal, true)
end

--- Shows a chat message in a speech bubble, except during an act like tables/act_1001.lua.
function people:onWords(packet)
    if GlobalVar.isActing then return end
    local chat = messages.decode(packet.id, packet.data)
    local actor = chat.show and findActor(chat.show.id)  -- messages of the server itself have no speaker
    if actor then actor.playerLuaTable:say(chat.wcontent) end
end

--- The C++ code calls this while the player's role walks. The server must know its position.
function setMyPos(x, y, z)
    messages.send(10135003, {new_pos = {x = math.floor(x), y = math.floor(y), z = math.floor(z)}})
end

--- The C++ code calls this when the player's role stops. If the role was on its way to a task, that task is
--- cancelled here. The sample game has no such tasks.
function c_clearExcutingTaskId() end

function people.start()
    LuaUtil.addLuaMsg(50135001, people, people.onArrival, false)
    LuaUtil.addLuaMsg(80135004, people, people.onPeople, false)
    LuaUtil.addLuaMsg(80135002, people, people.onWalk, false)
    LuaUtil.addLuaMsg(80105002, people, people.onWords, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", people, people.requestPeople)
    MsgUtil.addEventListener("RECONNECT_SUCCESS", people, people.requestPeople)
end

--- Called when the player has logged out. The C++ code has already removed all people from the scene.
function people.clear() people.others = {} end

return people
