-- Shows the fight in the old arena, which begins when heroes set out from the town. The game server computes
-- the whole fight in advance, and this script only plays its record, skill by skill.

local look = require "look"
local messages = require "messages"
local evening = require "evening"
local skills = require "tables.tb_skill"
local effects = require "tables.tb_effect"
local constants = require "tables.tb_fight_const"

local town = 10104
local otherPlayer, monster = 2, 3  -- values of the field "kind", see client/data/AnKind.h
local left, right = 0, 1           -- the two sides of the fight
local skillPause = 0.35            -- seconds between two skills, at speed 1
local maxEnergy = 100
local cheer, showOff = 12, 24      -- actions of the heroes after a victory, and of all fighters at the beginning

local fight = require "window" "Lua_FightWindow"
fight.classname = "Fight"
fight.showBlackMask = false
fight.neverHide = true  -- message boxes above this window must not hide it
local resultWindow = require "window" "Lua_FightEndWindow"
resultWindow.hideOther = false

local record    -- the fight that the server has sent; nil if there is no fight
local step      -- the number of the latest action that was played
local cards     -- panels with the name, health and energy of each fighter, by the fighter's id
local hasBegun  -- true after begin(), when the models of the fighters are loaded
local speed = 1

local function things() return ThingUtil.instance end
local function playManager() return FightPlayManager.instance end
local function toNumber(long) return tonumber(tostring(long)) end
local function findFighter(id) return things():getThingById(int64(id), record.id) end

--- Calls a function after this many seconds of the fight. They pass faster at a higher speed. If the player
--- leaves the fight before that, the function isn't called.
local function callLater(seconds, callback)
    local thisFight = record
    Tween.number(0, 1, seconds / speed, function() end).onEnd = function()
        if record and record == thisFight and not record.isAbandoned then callback() end
    end
end

-- Adding the fighters to the scene.

local function addFighter(fighter, side)
    local isHero = fighter.kind ~= monster
    local data = isHero and FightHeroData() or MonsterData()
    data.objId = isHero and fighter.show_hero.cloth or fighter.show_monster
    data.roleId, data.kind, data.scene_id = fighter.id, isHero and otherPlayer or monster, record.id
    data.nickname, data.hp, data.maxHp = fighter.own_name, fighter.hp, fighter.max_hp
    data.energy, data.maxEnergy = fighter.energy, maxEnergy
    data.formationType, data.formationPos = side, fighter.pos
    data.camp_id = PlayerData.getInstance().data.camp_id + side
    data.isFightData, data.isShowHpBar, data.isShowBuffIcon, data.displayLayer = true, true, true, 9
    data.isShowName = false  -- the fighter's card shows his name
    data.mustShow, data.noDelay = true, true  -- loads the model even if the camera doesn't see it
    data.aniSpeed = speed
    -- FightConst has the same positions for both sides, so the left side needs a negative x. The middle of
    -- these positions is at z = 200, and 200 is subtracted to move it to the middle of the arena.
    local x = FightConst.getFightPosX(0, fighter.pos, side) * (side == left and -1 or 1)
    data.orginPos = Vector3(x, 0, FightConst.getFightPosZ(0, fighter.pos, side) - 200)
    data.px, data.py, data.pz = x, 0, data.orginPos.z

    local actor = things():addAnimal(record.id, data, nil)
    actor:resetDefaultFace(true)
    local actorTable = actor.playerLuaTable
    local actorClass = getmetatable(actorTable)
    function actorTable:loadBodyComplete()
        actorClass.loadBodyComplete(self)
        if self.headContainer then self.headContainer.shown = false end  -- hidden until he is hit or gets a buff
        fight.onModelLoaded(fighter.id)
    end
    function actorTable:refreshHpBar()
        actorClass.refreshHpBar(self)
        fight.refresh(data)
    end
    function actorTable:handleBuckleEnergy(_, change)
        data.energy = toNumber(data.energy) + toNumber(change)
        fight.refresh(data)
    end
    function actorTable.completeFightAct() fight.playNextLater() end
end

local function isAnyoneAlive(side)
    for _, fighter in ipairs(side) do
        local actor = findFighter(fighter.id)
        if actor and not actor.data.isDead then return true end
    end
    return false
end

-- Playing the record. First, the server's data is converted to objects of the C++ code.

local function toHit(hurt)
    local hit = FightHurtVo()
    hit.Target, hit.Type, hit.Idx, hit.Client = hurt.target, hurt.type, hurt.cur_id, hurt.client
    hit.HurtValue, hit.HPChange = hurt.value, hurt.value
    return hit
end

local function toBuff(change)
    local buff = FightBuffVo()
    buff.Target, buff.BuffId, buff.Flag, buff.buffUid = change.target, change.id, change.flag, change.unq
    return buff
end

local function toEnergy(change)
    local energy = FightEnergyVo()
    energy.Target, energy.Value = change.key, change.value
    return energy
end

local function convertAll(list, convert)
    local converted = {}
    for i, each in ipairs(list) do converted[i] = convert(each) end
    return converted
end

local function toSkill(action)
    local skill, targets, seen = AttackVO(), {}, {}
    skill.sceneId = record.id
    skill.attackerId, skill.skillId = int64(action.attack), action.skill
    for _, hurt in ipairs(action.hurts) do
        skill.hurtListVo:parseHurtList(toHit(hurt))
        if not seen[hurt.target] then targets[#targets + 1] = int64(hurt.target) end
        seen[hurt.target] = true
    end
    skill.targets = targets
    skill.triggerBuffVoList, skill.energyVoList =
        convertAll(action.buffs2, toBuff), convertAll(action.energies, toEnergy)
    -- The fighter action.value protects the fighter action.flag with the skill action.sub_type, and is hit in
    -- his place. If action.value is 0, nobody is protected.
    if action.value > 0 then skill:setGuardData(int64(action.value), int64(action.flag), action.sub_type) end
    return skill
end

function fight.playNext()
    step = step + 1
    local bytes = record.fights[step]
    if not bytes then return fight.finish() end
    local action = pb.decode("protocol.ProtoActionVo", bytes)
    local actor = findFighter(action.attack)
    fight.showAction(action, actor)
    -- The attacker's completeFightAct() normally continues the fight. Here there is no attacker.
    if not actor then return fight.playNextLater() end
    if action.type == 0 then
        playManager():playAction(toSkill(action))
    else
        playManager():playAction(
            int64(action.attack), action.type, int64(action.value), action.flag, int64(action.value))
        fight.playNextLater()
    end
end

function fight.playNextLater()
    local playedStep = step
    callLater(skillPause, function() if step == playedStep then fight.playNext() end end)
end

function fight.finish()
    local results = {}
    for _, side in ipairs {record.att_side, record.def_side} do
        for _, fighter in ipairs(side) do
            local actor = findFighter(fighter.id)
            results[#results + 1] = fighter.own_name .. " " .. (actor and tostring(actor.data.hp) or "?")
        end
    end
    print("fight: over, " .. table.concat(results, ", "))
    local hasWon = isAnyoneAlive(record.att_side) and not isAnyoneAlive(record.def_side)
    for _, fighter in ipairs(hasWon and record.att_side or record.def_side) do
        local actor = findFighter(fighter.id)
        if actor then actor:forceUpdate(hasWon and cheer or showOff, true, 1) end
    end
    callLater(1.3, function() resultWindow:open(hasWon) end)
end

-- The fight's window: a card for each fighter, the current skill, and buttons for speed and pause.

local function makeLabel(parent, text, x, y, size, colour)
    local control = look.write(parent, text, x, y, size, colour)
    control:setDepth(8)
    return control
end

local function makeBar(parent, spriteName, x, y, width, height, maxValue)
    local control = UICreate.createProgressBar(parent, "heads", "bar_back", "heads", spriteName,
                                             x + width / 2, y, width, height)
    control:setBarOffset(3, 3)
    control:setProLightShow(false)
    control:setMaxValue(maxValue)
    control:setDepth(4)
    return control
end

function fight:createCard(fighter, side, row)
    local place = UICreate.createHolon(self.sides[side], side == left and -616 or 376, 336 - row * 72)
    look.sprite(place, "card", 120, -32, 240, 64)
    local health = makeLabel(place, tostring(fighter.max_hp), 228, -17, 16, look.faint)
    health.pivot = Widget.Pivot.right
    cards[fighter.id] = {
        place = place,
        name = look.fit(makeLabel(place, fighter.own_name, 12, -17, 16), 208 - health.printedSize.x),
        health = health,
        bar = makeBar(place, side == left and "friend" or "foe", 12, -36, 216, 14, fighter.max_hp),
        energy = makeBar(place, "shield", 12, -50, 216, 10, maxEnergy)
    }
    fight.refresh(findFighter(fighter.id).data)
end

function fight.refresh(data)
    local card = cards and cards[toNumber(data.roleId)]
    if not card then return end
    local health = toNumber(data.hp)
    card.health.text = tostring(health)
    card.bar:setValue(health)
    card.energy:setValue(toNumber(data.energy))
    card.name.colorStr = health > 0 and look.letters or look.faint
end

--- Files that are loaded before the fight begins. Otherwise, the effects of skills would appear too late.
fight.atlases = {"fightNumAtlas", "heads"}
local baseGetPreLoadList = fight.getPreLoadList
function fight:getPreLoadList()
    local list = baseGetPreLoadList(self)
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

local function roundText(round) return ("第 %d 回合，共 %d 回合"):format(round, record.turn) end

function fight:build()
    cards = {}
    self.sides = {[left] = self:corner(-1, 1), [right] = self:corner(1, 1)}
    for side, fighters in pairs {[left] = record.att_side, [right] = record.def_side} do
        for i, fighter in ipairs(fighters) do self:createCard(fighter, side, i - 1) end
    end
    local topEdge, bottomRight = self:corner(0, 1), self:corner(1, -1)
    look.sprite(topEdge, "panel", 0, 292, 360, 96)
    self.skillLabel = look.fit(look.title(topEdge, "开战", 0, 306), 328)
    self.round = look.title(topEdge, roundText(1), 0, 268, look.faint)
    self.round.fontSize = 16
    self.speedButton = look.button(bottomRight, "", 320, -300, 112, "tab")
    self.speedButton:addClickFuntion(self, function() self:setSpeed(speed == 1 and 2 or 1) end)
    self.pauseButton = look.button(bottomRight, "", 440, -300, 112, "tab")
    self.pauseButton:addClickFuntion(self, function() self:pause(not self.isPaused) end)
    look.button(bottomRight, "离开", 560, -300, 112, "tab"):addClickFuntion(self, fight.leave)
    self:pause(false)
    self:setSpeed(speed)
end

--- Returns the fight's window, or nil if it isn't open.
local function openedWindow()
    local latest = fight.latest
    return latest and latest.isBuilt and latest or nil
end

function fight.showAction(action, actor)
    local skill = skills[action.skill]
    local name = actor and actor.data.nickname or "?"
    print(("fight: %d, %s, %s"):format(step, name, skill and skill.name or action.type))
    local window = openedWindow()
    if not (window and actor) then return end
    window.round.text = roundText(action.cur_id)
    if skill then window.skillLabel.text = name .. " · " .. skill.name end
end

function fight:setSpeed(newSpeed)
    speed = newSpeed
    self.speedButton.label = "× " .. speed
    playManager():setFightPlaySpeed(speed)
end

function fight:pause(isPaused)
    self.isPaused = isPaused
    self.pauseButton.label = isPaused and "继续" or "暂停"
    playManager():updateGamePause(isPaused)
end

--- Hides the fight's window during an ultra skill, which has a stage of its own. The screen is dark for a
--- moment while that stage is built.
function fight.onUltraSkill(_, isOn)
    local window = openedWindow()
    if not (window and record) or record.isAbandoned then return end  -- after a logout there is no fight
    -- Ordinary skills also raise this event when they end.
    if window.content.shown ~= isOn then return end
    window.content.shown = not isOn
    if not isOn then return end
    local darkness = UICreate.createUIAtlasImage(window.windowObj, "commonAtlas", "ui_common_black100",
                                                     0, 0, 4000, 4000)
    Tween.number(2, 0, 0.5 / speed, function(opacity)
        if window.isBuilt then darkness.alpha = math.min(opacity, 1) end
    end).onEnd = function()
        if window.isBuilt then darkness:dispose() end
    end
end

function resultWindow:build()
    look.sprite(self.content, "panel", 0, 0, 440, 248)
    self.result = look.title(self.content, "", 0, 76)
    self.message = look.title(self.content, "", 0, 28, look.letters)
    self.message.fontSize = 20
    look.button(self.content, "回镇上", 0, -56, 304, "gold"):addClickFuntion(self, fight.leave)
end

function resultWindow:show(hasWon)
    self.result.text = hasWon and "胜利" or "落败"
    self.message.text = hasWon and "山路又通了，镇上在等你们。" or "今晚先回去，养好伤再来。"
    LuaUtil.playMusic(hasWon and "ui_reward" or "ui_close")
end

-- Going to the arena, and back to the town.

local function openScene(scene, onLoaded)
    Scene3DManager.instance:OpenSceneBySceneId(scene, fight, onLoaded, true)
end

function fight.setOut() messages.send(10102025, {role_id = tostring(GlobalVar.roleId)}) end

function fight.onRecord(_, packet)
    local window = evening.latest
    if record or not (window and window.isBuilt) then return end  -- the player has left the town meanwhile
    local newRecord = messages.decode(packet.id, packet.data)
    if #newRecord.att_side == 0 then return end  -- the server has sent no fight
    record, step, hasBegun = newRecord, 0, false
    playManager().isInFight = true
    evening:close()
    openScene(record.id, fight.onArena)
end

function fight.onArena(_, _, problem)
    if not record or record.missingModels then return end
    if problem ~= 0 then
        OperateAlert.show "前面的山路还没有加载好，请检查网络后再出发"
        return fight.leave()
    end
    things():initSceneSound(record.id)
    record.missingModels = {}
    for side, fighters in pairs {[left] = record.att_side, [right] = record.def_side} do
        for _, fighter in ipairs(fighters) do
            record.missingModels[fighter.id] = true
            addFighter(fighter, side)
        end
    end
    callLater(5, fight.begin)  -- the fight also begins if a model can't be loaded
end

function fight.onModelLoaded(id)
    if not record then return end
    record.missingModels[id] = nil
    if not next(record.missingModels) then fight.begin() end
end

function fight.begin()
    if hasBegun then return end
    hasBegun = true
    fight.setView(1)
    fight:open()
end

--- Called when the fight's window has opened. All files that the skills need are loaded by then.
function fight:show()
    evening.closeLoading()
    for _, side in ipairs {record.att_side, record.def_side} do
        for _, fighter in ipairs(side) do findFighter(fighter.id):forceUpdate(showOff, true, 1) end
    end
    callLater(1.2, fight.playNext)
end

--- If `kind` is 1, the camera swings slowly around the middle of the arena. With 0, it stops.
function fight.setView(kind)
    playManager():setFightViewType(kind, kind == 0 and -1 or record.id)
    CameraControl.Instance:updateFightCameraLoopMovePause(false)
end

--- Ends all actions of the fight, and stops the camera's movement around the arena.
local function stopFight()
    playManager():exitFight()
    fight.setView(0)
    playManager():setFightPlaySpeed(1)
    playManager().isInFight = false
end

--- Removes everything that is left of the fight. Also called when the fight's window is closed.
function fight.clear()
    if not record then return end
    if not record.isAbandoned then stopFight() end
    local scene = record.id
    record, cards = nil, nil
    things():removeThingsByFormationType(-1, scene)
end

--- Returns to the town. The fighters stay until the town is loaded, or the player would see an empty arena.
function fight.leave()
    if not record or record.isAbandoned then return end
    record.isAbandoned = true
    if openedWindow() then openedWindow().content.shown = false end
    resultWindow:close()
    stopFight()
    openScene(town, fight.onTown)
end
resultWindow.onBackKey = fight.leave

function fight.onTown()
    fight.clear()
    fight:close()
    evening.onTown()
end

function fight.start()
    evening.onSetOut = fight.setOut
    LuaUtil.addLuaMsg(50102025, fight, fight.onRecord, false)
    MsgUtil.addEventListener("ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW", fight, fight.onUltraSkill)
    DataCenter.fightManager.doActuallyExitFight = fight.clear
end

return fight
