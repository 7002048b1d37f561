-- The people in the town: the player's own role, and the people whom the game server has sent.

local messages = require "messages"
local clothes = require "tables.tb_hero_clothes"

local people = {classname = "People", otherIds = {}}
local townSceneId = 10104
local ownRoleKind, otherPlayerKind, citizenKind = 1, 2, 7  -- values of the field "kind", see client/data/AnKind.h
local origin = {x = 0, y = 0, z = 0}  -- if a person stands here, the server sends no position
local isPersonKind = {[ownRoleKind] = true, [otherPlayerKind] = true, [citizenKind] = true}

--- Called when the player taps on a hero, with his row in "tb_hero". evening.lua replaces this function.
function people.onHeroTapped(heroId) end

local function findActor(id) return ThingUtil.instance:getThingById(int64(id), townSceneId) end

--- Adds an actor to the town, at this position.
function people.addActor(actor, record, position)
    record.scene_id, record.displayLayer, record.noDelay = townSceneId, 9, true
    record.hp, record.maxHp, record.spd = 1, 1, 130
    record.px, record.py, record.pz, record.dir = position.x, position.y, position.z, 270
    actor.data = record
    ThingUtil.instance:add(townSceneId, actor)
end

local function addPerson(person)
    local isHero = clothes[person.show_hero_id] ~= nil
    local record = isHero and UsData() or MonsterData()
    record.objId, record.roleId, record.kind =
        person.show_hero_id, int64(person.id), isHero and otherPlayerKind or citizenKind
    record.nickname = person.name
    record.isFightData = isHero  -- actors without this flag don't react to taps
    local actor = isHero and UserPlayer() or NpcPlayer()
    people.addActor(actor, record, person.pos or origin)
    -- The id of a hero's clothes consists of his own id and two more digits.
    actor.playerLuaTable.onFightModelClick = function() people.onHeroTapped(math.floor(person.show_hero_id / 100)) end
end

--- People who stand near each other turn to one another, but only so far that the player still sees their faces.
local function turnToNeighbours()
    local persons = {}
    ThingUtil.instance:getAllSceneThings(townSceneId):forEach(function(_, actor)
        if isPersonKind[actor.data.kind] then persons[#persons + 1] = actor end
    end)
    for _, actor in ipairs(persons) do
        local position, nearestDistance, nearestX = actor.currentPoint, 220, nil
        for _, other in ipairs(persons) do
            local otherPosition = other.currentPoint
            local distance = math.sqrt((otherPosition.x - position.x) ^ 2 + (otherPosition.z - position.z) ^ 2)
            if other ~= actor and distance < nearestDistance then
                nearestDistance, nearestX = distance, otherPosition.x
            end
        end
        if nearestX then actor:faceTarget(Vector3(nearestX, position.y, position.z - 250)) end
    end
end

--- Asks the server where the player stands, and who else is there.
function people.requestPeople() messages.send(10135001, {scene_id = townSceneId}) end

--- Called when the server has sent the position of the player's own role.
function people:onOwnPosition(packet)
    local position = messages.decode(packet.id, packet.data).pos
    if not position or findActor(GlobalVar.roleId) then return end  -- some servers have no town, and send no position
    people.addActor(RolePlayer(), PlayerData.getInstance().data, position)
end

--- Called when the server has sent everybody else who is in the town.
function people:onPeople(packet)
    local missingIds = self.otherIds
    self.otherIds = {}
    for _, person in ipairs(messages.decode(packet.id, packet.data).players) do
        local actor = findActor(person.id)
        if actor then
            local position = person.pos or origin
            actor:stopMove(true)  -- after a lost connection, he may still be walking
            actor:setPosPoint(position.x, position.y, position.z)
        else
            addPerson(person)
        end
        self.otherIds[person.id], missingIds[person.id] = true, nil
    end
    for id in pairs(missingIds) do ThingUtil.instance:removeThing(int64(id), townSceneId) end
    turnToNeighbours()
end

--- Called when somebody else begins to walk.
function people:onWalk(packet)
    local walk = messages.decode(packet.id, packet.data)
    local actor = findActor(walk.id)
    if not actor then return end
    -- Begins the state of walking, which forbids no other action.
    actor.ac:setActionState(0, true, true, true, true, true, true, true)
    local position = walk.pos or origin
    local goal = Vector3(position.x, position.y, position.z)
    actor.walkingPath = {goal}
    actor:faceTarget(goal, true)
end

--- Shows a chat message in a speech bubble, except during an act like tables/act_1001.lua.
function people:onChatMessage(packet)
    if GlobalVar.isActing then return end
    local chat = messages.decode(packet.id, packet.data)
    local speaker = chat.show and findActor(chat.show.id)  -- messages of the server itself have no speaker
    if speaker then speaker.playerLuaTable:say(chat.wcontent) end
end

--- The C++ code calls this while the player's role walks. The server must know its position.
function setMyPos(x, y, z)
    messages.send(10135003, {new_pos = {x = math.floor(x), y = math.floor(y), z = math.floor(z)}})
end

--- The C++ code calls this when the player's role stops. If the role was on its way to a task, that task is
--- cancelled here. The sample game has no such tasks.
function c_clearExcutingTaskId() end

function people.start()
    LuaUtil.addLuaMsg(50135001, people, people.onOwnPosition, false)
    LuaUtil.addLuaMsg(80135004, people, people.onPeople, false)
    LuaUtil.addLuaMsg(80135002, people, people.onWalk, false)
    LuaUtil.addLuaMsg(80105002, people, people.onChatMessage, false)
    MsgUtil.addEventListener("SCENE_MAIN_LOADCOMPLETE", people, people.requestPeople)
    MsgUtil.addEventListener("RECONNECT_SUCCESS", people, people.requestPeople)
end

--- Called when the player has logged out. The C++ code has already removed all people from the scene.
function people.clear() people.otherIds = {} end

return people
