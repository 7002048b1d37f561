-- Four who meet in the arena: a hero, a monster, another player and somebody who has a task. The page "Actors" of the
-- gallery shows them, and a recording plays with them: `call showActors`, `call act hit`.

local effects = require "effects"

local actors = {classname = "Actors"}
local place = 10201
local hero, monster, player, lamplighter = 101, 102, 103, 104
local star, another, foe, citizen = 5, 2, 3, 7  -- kinds of things

local function thing(id) return ThingUtil.instance:getThingById(id) end

--- Places are hundredths of a step; a direction of 0 looks to the right.
local function record(class, row, id, kind, x, z, dir)
    local data = class()
    data.objId, data.roleId, data.kind, data.scene_id = row, id, kind, place
    data.px, data.py, data.pz, data.dir = x, 0, z, dir
    data.hp, data.maxHp, data.spd = 1000, 1000, 260
    data.isShowHpBar, data.isShowBuffIcon = kind ~= citizen, true
    data.displayLayer = 9  -- that of actors, who get a flat shadow in fights
    return data
end

--- The log tells when a model comes and goes, and what it does then.
local function watch(actor)
    local own = actor.playerLuaTable
    local usual = getmetatable(own)
    function own:loadBodyComplete()
        usual.loadBodyComplete(self)
        print(("actors: %s is there, action %d"):format(self.player.data.nickname, self.player.curAction))
    end
    function own:clearRes()
        if not self.player then return end  -- the actor has been removed
        print(("actors: %s has gone, action %d"):format(self.player.data.nickname, self.player.curAction))
    end
end

function actors.onScene(_, _, problem)
    if problem ~= 0 or not actors.isWanted or thing(hero) then return end
    PlayerData.getInstance().uiShowState = 1  -- names and bars show
    local things = ThingUtil.instance
    local alma = record(FightHeroData, 100101, hero, star, -160, -310, 0)
    alma.nickname = "阿尔玛"
    watch(things:addAnimal(place, alma, nil))
    local troll = record(MonsterData, 2005, monster, foe, 330, -250, 180)
    troll.camp_id, troll.formationType, troll.formationPos = 2, 1, 1
    watch(things:addAnimal(place, troll, nil))
    local other = record(UsData, 100301, player, another, -330, -90, -30)
    other.nickname = "米拉"
    watch(things:addUser(place, other))
    local npc = things:addNpc(place, record(MonsterData, 2101, lamplighter, citizen, 560, -60, 210))
    npc.taskEffect = 1
    watch(npc)
end

function actors.open()
    actors.isWanted, actors.isAway = true, false
    Scene3DManager.instance:OpenSceneBySceneId(place, actors, actors.onScene, false)
end

function actors.close()
    actors.isWanted = false
    ThingUtil.instance:removeAll(0, place)
end

--- Chooses the actor under a point of the screen.
function actors.choose(point)
    local found = ThingUtil.instance:onMouseDown(point)
    for _, id in ipairs {hero, monster, player, lamplighter} do
        local other = thing(id)
        if other then other.selected = other == found end
    end
    return found and found.data.nickname
end

local function later(seconds, act)
    Tween.number(0, 1, seconds, function() end).onEnd = act
end

local function hurt(by)
    local hit = FightHurtVo()
    hit.Target, hit.Type, hit.HurtValue, hit.HPChange = monster, FightConst.FIGHTPLAY_HURTTYPE_NORMAL, by, by
    if not thing(monster) then return end
    thing(monster):fightUpdate(hit)
    thing(monster):checkDead(false)
end

--- What can happen to the actors, in the order of a short fight.
actors.acts = {
    {"walk", function()
        local walker, goal = thing(hero), thing(monster)
        walker:faceTarget(goal, true)
        walker.ac:setActionState(0, true, true, true, true, true, true, true)
        walker.walkingPath = {Vector3(goal.currentPoint.x - 170, 0, goal.currentPoint.z - 30)}
    end},
    {"hit", function()
        thing(monster).data.shieldHp = 250
        thing(monster):refreshHpBar()
        thing(hero):forceUpdate(2, true, 1)
        later(0.45, function() hurt(400) end)
    end},
    {"burn", function() FightPlayManager.instance:updateBuff(monster, 1, 0, 1) end},
    {"throw", function()
        LuaUtil.setValue(1, {uid = monster, type1 = 6, type2 = 5, upTime = 0.4, height = 1.6, doAction = 1})
    end},
    {"kill", function()
        thing(hero):forceUpdate(3, true, 1)
        later(0.7, function() hurt(5000) end)
    end},
    {"revive", function()
        FightPlayManager.instance:updateBuff(monster, 1, 1, 1)
        thing(monster):fightUpdate(FightConst.FIGHT_ACTION_TYPE_REVIVE, 800, 0, 800)
    end},
    {"effects", function() effects.play(thing(hero), thing(monster)) end},
    {"look away", function()
        actors.isAway = not actors.isAway
        if actors.isAway then thing(player):forceUpdate(25, true) end  -- she must still sit when the view comes back
        CameraControl.Instance:tweenCamToPos(Vector3(actors.isAway and 40 or 0, 1.8, 0))
    end},
}

--- Does nothing in other scenes, where the actors don't stand.
function actors.act(number)
    if thing(hero) then actors.acts[number][2]() end
end

-- For recordings.
showActors = actors.open
function act(name)
    for i, each in ipairs(actors.acts) do
        if each[1] == name then actors.act(i) end
    end
end

return actors
