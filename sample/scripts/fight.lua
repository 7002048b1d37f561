-- The fight in the old arena, which awaits those who set out from the town. The game server sends the whole fight as it
-- went. So here it is only played, skill by skill, as fast as the player likes.

local look = require "look"
local messages = require "messages"
local evening = require "evening"
local skills = require "tables.tb_skill"
local effects = require "tables.tb_effect"
local constants = require "tables.tb_fight_const"

local town = 10104
local another, monster = 2, 3  -- kinds of things
local left, right = 0, 1       -- the sides
local rest = 0.35              -- seconds between two skills, at speed 1
local mostEnergy = 100
local cheer, debut = 12, 24    -- actions of heroes after a victory, and of everybody on entering a fight

local fight = require "window" "Lua_FightWindow"
fight.classname = "Fight"
fight.showBlackMask = false
fight.neverHide = true  -- questions stand in front of it
local ending = require "window" "Lua_FightEndWindow"
ending.hideOther = false

local record     -- what the server has sent; nil when there is no fight
local step       -- the number of the latest action that was played
local cards      -- the fighters' cards on the screen, by their ids
local isOnStage  -- whether all fighters are there
local speed = 1

local function things() return ThingUtil.instance end
local function director() return FightPlayManager.instance end
local function number(long) return tonumber(tostring(long)) end
local function unit(id) return things():getThingById(int64(id), record.id) end

--- Calls a function after so many seconds of the fight's own time, unless the player has left the fight by then.
local function later(seconds, act)
    local fought = record
    Tween.number(0, 1, seconds / speed, function() end).onEnd = function()
        if record and record == fought and not record.isLeft then act() end
    end
end

-- The fighters.

local function stand(fighter, side)
    local isHero = fighter.kind ~= monster
    local data = isHero and FightHeroData() or MonsterData()
    data.objId = isHero and fighter.show_hero.cloth or fighter.show_monster
    data.roleId, data.kind, data.scene_id = fighter.id, isHero and another or monster, record.id
    data.nickname, data.hp, data.maxHp = fighter.own_name, fighter.hp, fighter.max_hp
    data.energy, data.maxEnergy = fighter.energy, mostEnergy
    data.formationType, data.formationPos = side, fighter.pos
    data.camp_id = PlayerData.getInstance().data.camp_id + side
    data.isFightData, data.isShowHpBar, data.isShowBuffIcon, data.displayLayer = true, true, true, 9
    data.isShowName = false  -- their cards show it
    data.mustShow, data.noDelay = true, true  -- also where the camera doesn't look
    data.aniSpeed = speed
    -- In the tables the left side is the right one's mirror, and the middle of both lies two steps too far back.
    local x = FightConst.getFightPosX(0, fighter.pos, side) * (side == left and -1 or 1)
    data.orginPos = Vector3(x, 0, FightConst.getFightPosZ(0, fighter.pos, side) - 200)
    data.px, data.py, data.pz = x, 0, data.orginPos.z

    local actor = things():addAnimal(record.id, data, nil)
    actor:resetDefaultFace(true)
    local own = actor.playerLuaTable
    local usual = getmetatable(own)
    function own:loadBodyComplete()
        usual.loadBodyComplete(self)
        if self.headContainer then self.headContainer.shown = false end  -- until something happens to him
        fight.onBody(fighter.id)
    end
    function own:refreshHpBar()
        usual.refreshHpBar(self)
        fight.refresh(data)
    end
    function own:handleBuckleEnergy(_, change)
        data.energy = number(data.energy) + number(change)
        fight.refresh(data)
    end
    function own.completeFightAct() fight.rest() end
end

local function isStanding(side)
    for _, fighter in ipairs(side) do
        local actor = unit(fighter.id)
        if actor and not actor.data.isDead then return true end
    end
    return false
end

-- Their actions.

local function hitOf(hurt)
    local hit = FightHurtVo()
    hit.Target, hit.Type, hit.Idx, hit.Client = hurt.target, hurt.type, hurt.cur_id, hurt.client
    hit.HurtValue, hit.HPChange = hurt.value, hurt.value
    return hit
end

local function buffOf(change)
    local buff = FightBuffVo()
    buff.Target, buff.BuffId, buff.Flag, buff.buffUid = change.target, change.id, change.flag, change.unq
    return buff
end

local function energyOf(change)
    local energy = FightEnergyVo()
    energy.Target, energy.Value = change.key, change.value
    return energy
end

local function all(list, make)
    local made = {}
    for i, each in ipairs(list) do made[i] = make(each) end
    return made
end

local function skillOf(action)
    local skill, targets, known = AttackVO(), {}, {}
    skill.sceneId = record.id
    skill.attackerId, skill.skillId = int64(action.attack), action.skill
    for _, hurt in ipairs(action.hurts) do
        skill.hurtListVo:parseHurtList(hitOf(hurt))
        if not known[hurt.target] then targets[#targets + 1] = int64(hurt.target) end
        known[hurt.target] = true
    end
    skill.targets = targets
    skill.triggerBuffVoList, skill.energyVoList = all(action.buffs2, buffOf), all(action.energies, energyOf)
    -- Somebody steps in for another one, with a skill of his own.
    if action.value > 0 then skill:setGuardData(int64(action.value), int64(action.flag), action.sub_type) end
    return skill
end

function fight.playNext()
    step = step + 1
    local bytes = record.fights[step]
    if not bytes then return fight.finish() end
    local action = pb.decode("protocol.ProtoActionVo", bytes)
    local actor = unit(action.attack)
    fight.tell(action, actor)
    if not actor then return fight.rest() end  -- without an actor, completeFightAct() is never called
    if action.type == 0 then
        director():playAction(skillOf(action))
    else
        director():playAction(int64(action.attack), action.type, int64(action.value), action.flag, int64(action.value))
        fight.rest()
    end
end

function fight.rest()
    local played = step
    later(rest, function() if step == played then fight.playNext() end end)
end

function fight.finish()
    local ends = {}
    for _, side in ipairs {record.att_side, record.def_side} do
        for _, fighter in ipairs(side) do
            local actor = unit(fighter.id)
            ends[#ends + 1] = fighter.own_name .. " " .. (actor and tostring(actor.data.hp) or "?")
        end
    end
    print("fight: over, " .. table.concat(ends, ", "))
    local hasWon = isStanding(record.att_side) and not isStanding(record.def_side)
    for _, fighter in ipairs(hasWon and record.att_side or record.def_side) do
        local actor = unit(fighter.id)
        if actor then actor:forceUpdate(hasWon and cheer or debut, true, 1) end
    end
    later(1.3, function() ending:open(hasWon) end)
end

-- The screen: everybody's card, whose turn it is, and how fast it goes.

local function label(parent, text, x, y, size, colour)
    local made = look.write(parent, text, x, y, size, colour)
    made:setDepth(8)
    return made
end

local function bar(parent, face, x, y, width, height, most)
    local made = UICreate.createProgressBar(parent, "heads", "bar_back", "heads", face, x + width / 2, y, width, height)
    made:setBarOffset(3, 3)
    made:setProLightShow(false)
    made:setMaxValue(most)
    made:setDepth(4)
    return made
end

function fight:card(fighter, side, row)
    local place = UICreate.createHolon(self.sides[side], side == left and -616 or 376, 336 - row * 72)
    look.sprite(place, "card", 120, -32, 240, 64)
    local health = label(place, tostring(fighter.max_hp), 228, -17, 16, look.faint)
    health.pivot = Widget.Pivot.right
    cards[fighter.id] = {
        place = place,
        name = look.fit(label(place, fighter.own_name, 12, -17, 16), 208 - health.printedSize.x),
        health = health,
        bar = bar(place, side == left and "friend" or "foe", 12, -36, 216, 14, fighter.max_hp),
        energy = bar(place, "shield", 12, -50, 216, 10, mostEnergy)
    }
    fight.refresh(unit(fighter.id).data)
end

function fight.refresh(data)
    local card = cards and cards[number(data.roleId)]
    if not card then return end
    local health = number(data.hp)
    card.health.text = tostring(health)
    card.bar:setValue(health)
    card.energy:setValue(number(data.energy))
    card.name.colorStr = health > 0 and look.letters or look.faint
end

--- These are loaded before the fight. They would come too late if a skill had to wait for them.
fight.atlases = {"fightNumAtlas", "heads"}
local usual = fight.getPreLoadList
function fight:getPreLoadList()
    local list = usual(self)
    for _, effect in pairs(effects) do
        list[#list + 1] = {type = LoadFileType.MOTOR3D, resName = "/" .. effect.floder .. "/" .. effect.path}
    end
    list[#list + 1] = {type = LoadFileType.MOTOR3D, resName = "/effects/scsEffects/" .. constants.aoyikongjian.strvalue}
    for _, skill in pairs(skills) do
        if skill.ultra_anim_controller then
            list[#list + 1] = {type = LoadFileType.CONTROLLER, resName = "/effects/ultracam/" .. skill.ultra_anim_controller}
        end
    end
    return list
end

local function roundOf(number) return ("第 %d 回合，共 %d 回合"):format(number, record.turn) end

function fight:build()
    cards = {}
    self.sides = {[left] = self:corner(-1, 1), [right] = self:corner(1, 1)}
    for side, fighters in pairs {[left] = record.att_side, [right] = record.def_side} do
        for i, fighter in ipairs(fighters) do self:card(fighter, side, i - 1) end
    end
    local above, below = self:corner(0, 1), self:corner(1, -1)
    look.sprite(above, "panel", 0, 292, 360, 96)
    self.who = look.fit(look.title(above, "开战", 0, 306), 328)
    self.round = look.title(above, roundOf(1), 0, 268, look.faint)
    self.round.fontSize = 16
    self.pace = look.button(below, "", 320, -300, 112, "tab")
    self.pace:addClickFuntion(self, function() self:setSpeed(speed == 1 and 2 or 1) end)
    self.hold = look.button(below, "", 440, -300, 112, "tab")
    self.hold:addClickFuntion(self, function() self:pause(not self.isPaused) end)
    look.button(below, "离开", 560, -300, 112, "tab"):addClickFuntion(self, fight.leave)
    self:pause(false)
    self:setSpeed(speed)
end

--- The latest screen of the fight, or nil when it isn't open.
local function screen()
    local latest = fight.latest
    return latest and latest.isBuilt and latest or nil
end

function fight.tell(action, actor)
    local skill = skills[action.skill]
    local name = actor and actor.data.nickname or "?"
    print(("fight: %d, %s, %s"):format(step, name, skill and skill.name or action.type))
    local window = screen()
    if not (window and actor) then return end
    window.round.text = roundOf(action.cur_id)
    if skill then window.who.text = name .. " · " .. skill.name end
end

function fight:setSpeed(wanted)
    speed = wanted
    self.pace.label = "× " .. speed
    director():setFightPlaySpeed(speed)
end

function fight:pause(isPaused)
    self.isPaused = isPaused
    self.hold.label = isPaused and "继续" or "暂停"
    director():updateGamePause(isPaused)
end

--- During a great skill the screen shows nothing else. It is dark for a moment while the skill's stage is built.
function fight.onGreatSkill(_, isOn)
    local window = screen()
    if not (window and record) or record.isLeft then return end  -- there is no fight any more after a logout
    if window.content.shown ~= isOn then return end              -- other skills send this event at their end, too
    window.content.shown = not isOn
    if not isOn then return end
    local dark = UICreate.createUIAtlasImage(window.windowObj, "commonAtlas", "ui_common_black100", 0, 0, 4000, 4000)
    Tween.number(2, 0, 0.5 / speed, function(left)
        if window.isBuilt then dark.alpha = math.min(left, 1) end
    end).onEnd = function()
        if window.isBuilt then dark:dispose() end
    end
end

function ending:build()
    look.sprite(self.content, "panel", 0, 0, 440, 248)
    self.result = look.title(self.content, "", 0, 76)
    self.words = look.title(self.content, "", 0, 28, look.letters)
    self.words.fontSize = 20
    look.button(self.content, "回镇上", 0, -56, 304, "gold"):addClickFuntion(self, fight.leave)
end

function ending:show(hasWon)
    self.result.text = hasWon and "胜利" or "落败"
    self.words.text = hasWon and "山路又通了，镇上在等你们。" or "今晚先回去，养好伤再来。"
    LuaUtil.playMusic(hasWon and "ui_reward" or "ui_close")
end

-- The way there and back.

local function open(scene, onThere)
    Scene3DManager.instance:OpenSceneBySceneId(scene, fight, onThere, true)
end

function fight.setOut() messages.send(10102025, {role_id = tostring(GlobalVar.roleId)}) end

function fight.onRecord(_, packet)
    local window = evening.latest
    if record or not (window and window.isBuilt) then return end  -- the player went elsewhere before the answer came
    local sent = messages.decode(packet.id, packet.data)
    if #sent.att_side == 0 then return end  -- the server has no fight
    record, step, isOnStage = sent, 0, false
    director().isInFight = true
    evening:close()
    open(record.id, fight.onArena)
end

function fight.onArena(_, _, problem)
    if not record or record.awaited then return end
    if problem ~= 0 then
        OperateAlert.show "前面的山路还没有加载好，请检查网络后再出发"
        return fight.leave()
    end
    things():initSceneSound(record.id)
    record.awaited = {}
    for side, fighters in pairs {[left] = record.att_side, [right] = record.def_side} do
        for _, fighter in ipairs(fighters) do
            record.awaited[fighter.id] = true
            stand(fighter, side)
        end
    end
    later(5, fight.begin)  -- begins even if a model can't be loaded
end

function fight.onBody(id)
    if not record then return end
    record.awaited[id] = nil
    if not next(record.awaited) then fight.begin() end
end

function fight.begin()
    if isOnStage then return end
    isOnStage = true
    fight.setView(1)
    fight:open()
end

--- Called when the screen is open and all that the skills need is loaded.
function fight:show()
    evening.closeLoading()
    for _, side in ipairs {record.att_side, record.def_side} do
        for _, fighter in ipairs(side) do unit(fighter.id):forceUpdate(debut, true, 1) end
    end
    later(1.2, fight.playNext)
end

--- With 1 the camera swings slowly around the middle of the stage.
function fight.setView(kind)
    director():setFightViewType(kind, kind == 0 and -1 or record.id)
    CameraControl.Instance:updateFightCameraLoopMovePause(false)
end

--- Ends all actions, and frees the camera for another place.
local function stop()
    director():exitFight()
    fight.setView(0)
    director():setFightPlaySpeed(1)
    director().isInFight = false
end

--- Removes all that is left of the fight. Also called when the fight's window is closed.
function fight.clear()
    if not record then return end
    if not record.isLeft then stop() end
    local scene = record.id
    record, cards = nil, nil
    things():removeThingsByFormationType(-1, scene)
end

--- The fighters stay until the town is loaded, or the player would look at an empty stage.
function fight.leave()
    if not record or record.isLeft then return end
    record.isLeft = true
    if screen() then screen().content.shown = false end
    ending:close()
    stop()
    open(town, fight.onTown)
end
ending.onBackKey = fight.leave

function fight.onTown()
    fight.clear()
    fight:close()
    evening.onTown()
end

function fight.start()
    evening.onSetOut = fight.setOut
    LuaUtil.addLuaMsg(50102025, fight, fight.onRecord, false)
    MsgUtil.addEventListener("ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW", fight, fight.onGreatSkill)
    DataCenter.fightManager.doActuallyExitFight = fight.clear
end

return fight
