-- Test actors for the page "Actors" of the gallery: a hero, a monster, another player and a character with a
-- task. Recordings for `./run --play` can use them, too: `call showActors`, then `call act hit`.

local effects = require "effects"

local actors = {classname = "Actors"}
local arenaSceneId = 10201
local heroId, monsterId, otherPlayerId, lamplighterId = 101, 102, 103, 104
local heroKind, playerKind, monsterKind, npcKind = 5, 2, 3, 7  -- values of the field "kind", see client/data/AnKind.h

local function findActor(id) return ThingUtil.instance:getThingById(id) end

--- `rowId` is the actor's row in a table, x and z are in centimetres. With `dir` 0, he looks to the right.
local function makeRecord(class, rowId, id, kind, x, z, dir)
    local record = class()
    record.objId, record.roleId, record.kind, record.scene_id = rowId, id, kind, arenaSceneId
    record.px, record.py, record.pz, record.dir = x, 0, z, dir
    record.hp, record.maxHp, record.spd = 1000, 1000, 260
    record.isShowHpBar, record.isShowBuffIcon = kind ~= npcKind, true
    record.displayLayer = 9  -- the layer for actors
    return record
end

--- Writes to the log when this actor's model is loaded or removed, and which action he plays at that time.
local function logModelChanges(actor)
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

function actors.onSceneLoaded(_, _, errorId)
    if errorId ~= 0 or not actors.isOpen or findActor(heroId) then return end
    PlayerData.getInstance().uiShowState = 1  -- shows names and health bars
    local thingUtil = ThingUtil.instance
    local heroRecord = makeRecord(FightHeroData, 100101, heroId, heroKind, -160, -310, 0)
    heroRecord.nickname = "阿尔玛"
    logModelChanges(thingUtil:addAnimal(arenaSceneId, heroRecord, nil))
    local monsterRecord = makeRecord(MonsterData, 2005, monsterId, monsterKind, 330, -250, 180)
    monsterRecord.camp_id, monsterRecord.formationType, monsterRecord.formationPos = 2, 1, 1
    logModelChanges(thingUtil:addAnimal(arenaSceneId, monsterRecord, nil))
    local otherPlayerRecord = makeRecord(UsData, 100301, otherPlayerId, playerKind, -330, -90, -30)
    otherPlayerRecord.nickname = "米拉"
    logModelChanges(thingUtil:addUser(arenaSceneId, otherPlayerRecord))
    local lamplighter =
        thingUtil:addNpc(arenaSceneId, makeRecord(MonsterData, 2101, lamplighterId, npcKind, 560, -60, 210))
    lamplighter.taskEffect = 1  -- the sign of somebody who has a task for the player
    logModelChanges(lamplighter)
end

function actors.open()
    actors.isOpen, actors.isLookingAway = true, false
    Scene3DManager.instance:OpenSceneBySceneId(arenaSceneId, actors, actors.onSceneLoaded, false)
end

function actors.close()
    actors.isOpen = false
    ThingUtil.instance:removeAll(0, arenaSceneId)
end

--- Selects the actor at this point of the screen, and returns his name.
function actors.selectAt(point)
    local pressedActor = ThingUtil.instance:onMouseDown(point)
    for _, id in ipairs {heroId, monsterId, otherPlayerId, lamplighterId} do
        local actor = findActor(id)
        if actor then actor.selected = actor == pressedActor end
    end
    return pressedActor and pressedActor.data.nickname
end

local function callLater(seconds, callback)
    Tween.number(0, 1, seconds, function() end).onEnd = callback
end

local function hurtMonster(damage)
    local hurtVo = FightHurtVo()
    hurtVo.Target, hurtVo.Type, hurtVo.HurtValue, hurtVo.HPChange =
        monsterId, FightConst.FIGHTPLAY_HURTTYPE_NORMAL, damage, damage
    if not findActor(monsterId) then return end
    findActor(monsterId):fightUpdate(hurtVo)
    findActor(monsterId):checkDead(false)
end

--- The buttons on the gallery's page "Actors" and what they do, in the order of a short fight. The first number
--- that forceUpdate() gets is an action, see client/data/AnConst.h, and the last one says how often it is played.
actors.buttons = {
    {name = "walk", onPress = function()
        local hero, monster = findActor(heroId), findActor(monsterId)
        hero:faceTarget(monster, true)
        -- Begins the state of walking, which forbids no other action.
        hero.ac:setActionState(0, true, true, true, true, true, true, true)
        hero.walkingPath = {Vector3(monster.currentPoint.x - 170, 0, monster.currentPoint.z - 30)}
    end},
    {name = "hit", onPress = function()
        findActor(monsterId).data.shieldHp = 250
        findActor(monsterId):refreshHpBar()
        findActor(heroId):forceUpdate(2, true, 1)
        callLater(0.45, function() hurtMonster(400) end)
    end},
    -- Adds the buff 1 of tb_buff, which burns. "revive" removes it.
    {name = "burn", onPress = function() FightPlayManager.instance:updateBuff(monsterId, 1, 0, 1) end},
    {name = "throw", onPress = function()
        -- Command 1 throws an actor into the air. type1 and type2 are the easings of his way up and down.
        LuaUtil.setValue(1, {uid = monsterId, type1 = 6, type2 = 5, upTime = 0.4, height = 1.6, doAction = 1})
    end},
    {name = "kill", onPress = function()
        findActor(heroId):forceUpdate(3, true, 1)
        callLater(0.7, function() hurtMonster(5000) end)
    end},
    {name = "revive", onPress = function()
        FightPlayManager.instance:updateBuff(monsterId, 1, 1, 1)
        findActor(monsterId):fightUpdate(FightConst.FIGHT_ACTION_TYPE_REVIVE, 800, 0, 800)
    end},
    {name = "effects", onPress = function() effects.play(findActor(heroId), findActor(monsterId)) end},
    {name = "look away", onPress = function()
        actors.isLookingAway = not actors.isLookingAway
        -- The other player falls asleep (action 25). He must still be asleep when his model is loaded again.
        if actors.isLookingAway then findActor(otherPlayerId):forceUpdate(25, true) end
        CameraControl.Instance:tweenCamToPos(Vector3(actors.isLookingAway and 40 or 0, 1.8, 0))
    end},
}

--- Does what the button with this index in `actors.buttons` does. Does nothing while the actors aren't in the arena.
function actors.pressButton(index)
    if findActor(heroId) then actors.buttons[index].onPress() end
end

-- Functions that recordings for `./run --play` can call.
showActors = actors.open
function act(buttonName)
    for i, button in ipairs(actors.buttons) do
        if button.name == buttonName then actors.pressButton(i) end
    end
end

return actors
