-- Test actors for the page "Actors" of the gallery: a hero, a monster, another player and a character with a
-- task. Recordings for `./run --play` can use them, too: `call showActors`, then `call act hit`.

local effects = require "effects"

local actors = {classname = "Actors"}
local arena = 10201
local hero, monster, otherPlayer, lamplighter = 101, 102, 103, 104
local heroKind, playerKind, monsterKind, npcKind = 5, 2, 3, 7  -- values of the field "kind", see client/data/AnKind.h

local function findActor(id) return ThingUtil.instance:getThingById(id) end

--- `rowId` is the actor's row in a table, x and z are in centimetres. With `dir` 0, he looks to the right.
local function makeRecord(class, rowId, id, kind, x, z, dir)
    local data = class()
    data.objId, data.roleId, data.kind, data.scene_id = rowId, id, kind, arena
    data.px, data.py, data.pz, data.dir = x, 0, z, dir
    data.hp, data.maxHp, data.spd = 1000, 1000, 260
    data.isShowHpBar, data.isShowBuffIcon = kind ~= npcKind, true
    data.displayLayer = 9  -- the layer for actors
    return data
end

--- Writes to the log when this actor's model is loaded or removed, and which action he plays at that time.
local function logModel(actor)
    local actorTable = actor.playerLuaTable
    local actorClass = getmetatable(actorTable)
    function actorTable:loadBodyComplete()
        actorClass.loadBodyComplete(self)
        print(("actors: %s is there, action %d"):format(self.player.data.nickname, self.player.curAction))
    end
    function actorTable:clearRes()
        if not self.player then return end  -- the actor has been removed
        print(("actors: %s has gone, action %d"):format(self.player.data.nickname, self.player.curAction))
    end
end

function actors.onScene(_, _, problem)
    if problem ~= 0 or not actors.isOpen or findActor(hero) then return end
    PlayerData.getInstance().uiShowState = 1  -- shows names and health bars
    local things = ThingUtil.instance
    local alma = makeRecord(FightHeroData, 100101, hero, heroKind, -160, -310, 0)
    alma.nickname = "阿尔玛"
    logModel(things:addAnimal(arena, alma, nil))
    local troll = makeRecord(MonsterData, 2005, monster, monsterKind, 330, -250, 180)
    troll.camp_id, troll.formationType, troll.formationPos = 2, 1, 1
    logModel(things:addAnimal(arena, troll, nil))
    local other = makeRecord(UsData, 100301, otherPlayer, playerKind, -330, -90, -30)
    other.nickname = "米拉"
    logModel(things:addUser(arena, other))
    local npc = things:addNpc(arena, makeRecord(MonsterData, 2101, lamplighter, npcKind, 560, -60, 210))
    npc.taskEffect = 1
    logModel(npc)
end

function actors.open()
    actors.isOpen, actors.isLookingAway = true, false
    Scene3DManager.instance:OpenSceneBySceneId(arena, actors, actors.onScene, false)
end

function actors.close()
    actors.isOpen = false
    ThingUtil.instance:removeAll(0, arena)
end

--- Selects the actor at this point of the screen, and returns his name.
function actors.choose(point)
    local found = ThingUtil.instance:onMouseDown(point)
    for _, id in ipairs {hero, monster, otherPlayer, lamplighter} do
        local other = findActor(id)
        if other then other.selected = other == found end
    end
    return found and found.data.nickname
end

local function callLater(seconds, callback)
    Tween.number(0, 1, seconds, function() end).onEnd = callback
end

local function hurtMonster(damage)
    local hit = FightHurtVo()
    hit.Target, hit.Type, hit.HurtValue, hit.HPChange = monster, FightConst.FIGHTPLAY_HURTTYPE_NORMAL, damage, damage
    if not findActor(monster) then return end
    findActor(monster):fightUpdate(hit)
    findActor(monster):checkDead(false)
end

--- What the buttons on the gallery's page "Actors" do, in the order of a short fight.
actors.acts = {
    {"walk", function()
        local walker, goal = findActor(hero), findActor(monster)
        walker:faceTarget(goal, true)
        walker.ac:setActionState(0, true, true, true, true, true, true, true)
        walker.walkingPath = {Vector3(goal.currentPoint.x - 170, 0, goal.currentPoint.z - 30)}
    end},
    {"hit", function()
        findActor(monster).data.shieldHp = 250
        findActor(monster):refreshHpBar()
        findActor(hero):forceUpdate(2, true, 1)
        callLater(0.45, function() hurtMonster(400) end)
    end},
    {"burn", function() FightPlayManager.instance:updateBuff(monster, 1, 0, 1) end},
    {"throw", function()
        LuaUtil.setValue(1, {uid = monster, type1 = 6, type2 = 5, upTime = 0.4, height = 1.6, doAction = 1})
    end},
    {"kill", function()
        findActor(hero):forceUpdate(3, true, 1)
        callLater(0.7, function() hurtMonster(5000) end)
    end},
    {"revive", function()
        FightPlayManager.instance:updateBuff(monster, 1, 1, 1)
        findActor(monster):fightUpdate(FightConst.FIGHT_ACTION_TYPE_REVIVE, 800, 0, 800)
    end},
    {"effects", function() effects.play(findActor(hero), findActor(monster)) end},
    {"look away", function()
        actors.isLookingAway = not actors.isLookingAway
        -- The other player falls asleep (action 25). He must still be asleep when his model is loaded again.
        if actors.isLookingAway then findActor(otherPlayer):forceUpdate(25, true) end
        CameraControl.Instance:tweenCamToPos(Vector3(actors.isLookingAway and 40 or 0, 1.8, 0))
    end},
}

--- Executes the action with this number in `actors.acts`. Does nothing while the actors aren't in the arena.
function actors.act(number)
    if findActor(hero) then actors.acts[number][2]() end
end

-- Functions that recordings for `./run --play` can call.
showActors = actors.open
function act(name)
    for i, each in ipairs(actors.acts) do
        if each[1] == name then actors.act(i) end
    end
end

return actors
