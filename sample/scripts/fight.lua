-- Shows the fight in the old arena, which begins when heroes set out from the town. The game server computes
-- the whole fight in advance, and this script only plays its record, skill by skill.

local look = require "look"
local messages = require "messages"
local townWindow = require "evening"
local skills = require "tables.tb_skill"
local effects = require "tables.tb_effect"
local constants = require "tables.tb_fight_const"

local townSceneId = 10104
local otherPlayerKind, monsterKind = 2, 3  -- values of the field "kind", see client/data/AnKind.h
local leftSide, rightSide = 0, 1           -- the two sides of the fight: the attackers and the defenders
local skillPause = 0.35                    -- seconds between two skills, at speed 1
local maxEnergy = 100
-- Actions of the heroes after a victory, and of all fighters at the beginning.
local cheerAction, showOffAction = 12, 24

local fight = require "window" "Lua_FightWindow"
fight.classname = "Fight"
fight.showBlackMask = false
fight.neverHide = true  -- message boxes above this window must not hide it
local resultWindow = require "window" "Lua_FightEndWindow"
resultWindow.hideOther = false

-- The message with the fight, which the server has sent; nil if there is no fight. Its field `id` is the scene in
-- which the fight takes place.
local fightRecord
local actionIndex   -- the index of the latest action that was played, in fightRecord.fights
local fighterCards  -- panels with the name, health and energy of each fighter, by the fighter's id
local hasBegun      -- true after begin(), when the models of the fighters are loaded
local fightSpeed = 1

local function thingUtil() return ThingUtil.instance end
local function playManager() return FightPlayManager.instance end
--- Converts a 64-bit integer to an ordinary number.
local function toNumber(int64Value) return tonumber(tostring(int64Value)) end
local function findFighter(id) return thingUtil():getThingById(int64(id), fightRecord.id) end

--- Calls a function after this many seconds of the fight. They pass faster at a higher speed. If the player
--- leaves the fight before that, the function isn't called.
local function callLater(seconds, callback)
    local thisFight = fightRecord
    Tween.number(0, 1, seconds / fightSpeed, function() end).onEnd = function()
        if fightRecord and fightRecord == thisFight and not fightRecord.isAbandoned then callback() end
    end
end

-- Adding the fighters to the scene.

local function addFighter(fighter, side)
    local isHero = fighter.kind ~= monsterKind
    local record = isHero and FightHeroData() or MonsterData()
    record.objId = isHero and fighter.show_hero.cloth or fighter.show_monster
    record.roleId, record.kind, record.scene_id = fighter.id, isHero and otherPlayerKind or monsterKind, fightRecord.id
    record.nickname, record.hp, record.maxHp = fighter.own_name, fighter.hp, fighter.max_hp
    record.energy, record.maxEnergy = fighter.energy, maxEnergy
    record.formationType, record.formationPos = side, fighter.pos
    record.camp_id = PlayerData.getInstance().data.camp_id + side
    record.isFightData, record.isShowHpBar, record.isShowBuffIcon, record.displayLayer = true, true, true, 9
    record.isShowName = false  -- the fighter's card shows his name
    record.mustShow, record.noDelay = true, true  -- loads the model even if the camera doesn't see it
    record.aniSpeed = fightSpeed
    -- FightConst has the same positions for both sides, so the left side needs a negative x. The middle of
    -- these positions is at z = 200, and 200 is subtracted to move it to the middle of the arena.
    local x = FightConst.getFightPosX(0, fighter.pos, side) * (side == leftSide and -1 or 1)
    record.orginPos = Vector3(x, 0, FightConst.getFightPosZ(0, fighter.pos, side) - 200)
    record.px, record.py, record.pz = x, 0, record.orginPos.z

    local actor = thingUtil():addAnimal(fightRecord.id, record, nil)
    actor:resetDefaultFace(true)
    -- These functions replace those of things.lua, but only for this actor.
    local actorTable = actor.playerLuaTable
    local actorClass = getmetatable(actorTable)
    function actorTable:loadBodyComplete()
        actorClass.loadBodyComplete(self)
        if self.headContainer then self.headContainer.shown = false end  -- hidden until he is hit or gets a buff
        fight.onModelLoaded(fighter.id)
    end
    function actorTable:refreshHpBar()
        actorClass.refreshHpBar(self)
        fight.refreshCard(record)
    end
    function actorTable:handleBuckleEnergy(_, energyChange)
        record.energy = toNumber(record.energy) + toNumber(energyChange)
        fight.refreshCard(record)
    end
    function actorTable.completeFightAct() fight.playNextActionLater() end
end

local function isAnyoneAlive(fighters)
    for _, fighter in ipairs(fighters) do
        local actor = findFighter(fighter.id)
        if actor and not actor.data.isDead then return true end
    end
    return false
end

-- Playing the record. First, the server's data is converted to objects of the C++ code.

local function toHurtVo(hurt)
    local hurtVo = FightHurtVo()
    hurtVo.Target, hurtVo.Type, hurtVo.Idx, hurtVo.Client = hurt.target, hurt.type, hurt.cur_id, hurt.client
    hurtVo.HurtValue, hurtVo.HPChange = hurt.value, hurt.value
    return hurtVo
end

local function toBuffVo(buffChange)
    local buffVo = FightBuffVo()
    buffVo.Target, buffVo.BuffId, buffVo.Flag, buffVo.buffUid =
        buffChange.target, buffChange.id, buffChange.flag, buffChange.unq
    return buffVo
end

local function toEnergyVo(energyChange)
    local energyVo = FightEnergyVo()
    energyVo.Target, energyVo.Value = energyChange.key, energyChange.value
    return energyVo
end

local function convertAll(list, convert)
    local converted = {}
    for i, element in ipairs(list) do converted[i] = convert(element) end
    return converted
end

local function toAttackVo(action)
    local attackVo, targetIds, isTarget = AttackVO(), {}, {}
    attackVo.sceneId = fightRecord.id
    attackVo.attackerId, attackVo.skillId = int64(action.attack), action.skill
    for _, hurt in ipairs(action.hurts) do
        attackVo.hurtListVo:parseHurtList(toHurtVo(hurt))
        if not isTarget[hurt.target] then targetIds[#targetIds + 1] = int64(hurt.target) end
        isTarget[hurt.target] = true
    end
    attackVo.targets = targetIds
    attackVo.triggerBuffVoList, attackVo.energyVoList =
        convertAll(action.buffs2, toBuffVo), convertAll(action.energies, toEnergyVo)
    -- The fighter action.value protects the fighter action.flag with the skill action.sub_type, and is hit in
    -- his place. If action.value is 0, nobody is protected.
    if action.value > 0 then attackVo:setGuardData(int64(action.value), int64(action.flag), action.sub_type) end
    return attackVo
end

function fight.playNextAction()
    actionIndex = actionIndex + 1
    local encodedAction = fightRecord.fights[actionIndex]
    if not encodedAction then return fight.finish() end
    local action = pb.decode("protocol.ProtoActionVo", encodedAction)
    local actor = findFighter(action.attack)
    fight.showAction(action, actor)
    -- The attacker's completeFightAct() normally continues the fight. Here there is no attacker.
    if not actor then return fight.playNextActionLater() end
    if action.type == 0 then  -- a skill
        playManager():playAction(toAttackVo(action))
    else  -- something else that happens to the fighter, for example FightConst.FIGHT_ACTION_TYPE_REVIVE
        playManager():playAction(
            int64(action.attack), action.type, int64(action.value), action.flag, int64(action.value))
        fight.playNextActionLater()
    end
end

function fight.playNextActionLater()
    local playedIndex = actionIndex
    callLater(skillPause, function() if actionIndex == playedIndex then fight.playNextAction() end end)
end

function fight.finish()
    local results = {}
    for _, fighters in ipairs {fightRecord.att_side, fightRecord.def_side} do
        for _, fighter in ipairs(fighters) do
            local actor = findFighter(fighter.id)
            results[#results + 1] = fighter.own_name .. " " .. (actor and tostring(actor.data.hp) or "?")
        end
    end
    print("fight: over, " .. table.concat(results, ", "))
    local hasWon = isAnyoneAlive(fightRecord.att_side) and not isAnyoneAlive(fightRecord.def_side)
    for _, fighter in ipairs(hasWon and fightRecord.att_side or fightRecord.def_side) do
        local actor = findFighter(fighter.id)
        if actor then actor:forceUpdate(hasWon and cheerAction or showOffAction, true, 1) end
    end
    callLater(1.3, function() resultWindow:open(hasWon) end)
end

-- The fight's window: a card for each fighter, the current skill, and buttons for speed and pause.

local function makeLabel(parent, text, x, y, fontSize, textColour)
    local label = look.createLabel(parent, text, x, y, fontSize, textColour)
    label:setDepth(8)
    return label
end

local function makeBar(parent, spriteName, x, y, width, height, maxValue)
    local bar = UICreate.createProgressBar(parent, "heads", "bar_back", "heads", spriteName,
                                           x + width / 2, y, width, height)
    bar:setBarOffset(3, 3)
    bar:setProLightShow(false)
    bar:setMaxValue(maxValue)
    bar:setDepth(4)
    return bar
end

--- Creates the card of a fighter. `row` is its place among the cards of his side, from 0 on.
function fight:createCard(fighter, side, row)
    local container = UICreate.createHolon(self.sideAnchors[side], side == leftSide and -616 or 376, 336 - row * 72)
    look.createSprite(container, "card", 120, -32, 240, 64)
    local healthLabel = makeLabel(container, tostring(fighter.max_hp), 228, -17, 16, look.faintColour)
    healthLabel.pivot = Widget.Pivot.right
    fighterCards[fighter.id] = {
        container = container,
        nameLabel = look.shrinkToWidth(
            makeLabel(container, fighter.own_name, 12, -17, 16), 208 - healthLabel.printedSize.x),
        healthLabel = healthLabel,
        healthBar = makeBar(container, side == leftSide and "friend" or "foe", 12, -36, 216, 14, fighter.max_hp),
        energyBar = makeBar(container, "shield", 12, -50, 216, 10, maxEnergy)
    }
    fight.refreshCard(findFighter(fighter.id).data)
end

--- Updates the card of the fighter with this record.
function fight.refreshCard(record)
    local card = fighterCards and fighterCards[toNumber(record.roleId)]
    if not card then return end
    local health = toNumber(record.hp)
    card.healthLabel.text = tostring(health)
    card.healthBar:setValue(health)
    card.energyBar:setValue(toNumber(record.energy))
    card.nameLabel.colorStr = health > 0 and look.textColour or look.faintColour
end

--- Files that are loaded before the fight begins. Otherwise, the effects of skills would appear too late.
fight.atlases = {"fightNumAtlas", "heads"}
local baseGetPreLoadList = fight.getPreLoadList
function fight:getPreLoadList()
    local files = baseGetPreLoadList(self)
    for _, effect in pairs(effects) do
        files[#files + 1] = {type = LoadFileType.MOTOR3D, resName = "/" .. effect.floder .. "/" .. effect.path}
    end
    -- The stage for ultra skills.
    files[#files + 1] = {
        type = LoadFileType.MOTOR3D, resName = "/effects/scsEffects/" .. constants.aoyikongjian.strvalue
    }
    for _, skill in pairs(skills) do
        if skill.ultra_anim_controller then
            files[#files + 1] = {
                type = LoadFileType.CONTROLLER, resName = "/effects/ultracam/" .. skill.ultra_anim_controller
            }
        end
    end
    return files
end

local function roundText(round) return ("第 %d 回合，共 %d 回合"):format(round, fightRecord.turn) end

function fight:build()
    fighterCards = {}
    self.sideAnchors = {[leftSide] = self:createAnchor(-1, 1), [rightSide] = self:createAnchor(1, 1)}
    for side, fighters in pairs {[leftSide] = fightRecord.att_side, [rightSide] = fightRecord.def_side} do
        for i, fighter in ipairs(fighters) do self:createCard(fighter, side, i - 1) end
    end
    local topEdge, bottomRight = self:createAnchor(0, 1), self:createAnchor(1, -1)
    look.createSprite(topEdge, "panel", 0, 292, 360, 96)
    self.skillLabel = look.shrinkToWidth(look.createTitle(topEdge, "开战", 0, 306), 328)
    self.roundLabel = look.createTitle(topEdge, roundText(1), 0, 268, look.faintColour)
    self.roundLabel.fontSize = 16
    self.speedButton = look.createButton(bottomRight, "", 320, -300, 112, "tab")
    self.speedButton:addClickFuntion(self, function() self:setSpeed(fightSpeed == 1 and 2 or 1) end)
    self.pauseButton = look.createButton(bottomRight, "", 440, -300, 112, "tab")
    self.pauseButton:addClickFuntion(self, function() self:pause(not self.isPaused) end)
    look.createButton(bottomRight, "离开", 560, -300, 112, "tab"):addClickFuntion(self, fight.leave)
    self:pause(false)
    self:setSpeed(fightSpeed)
end

--- Returns the fight's window, or nil if it isn't open.
local function findOpenWindow()
    local latestInstance = fight.latestInstance
    return latestInstance and latestInstance.isBuilt and latestInstance or nil
end

--- Shows the name of a skill and the round in the window, and writes each action to the log.
function fight.showAction(action, actor)
    local skill = skills[action.skill]
    local name = actor and actor.data.nickname or "?"
    print(("fight: %d, %s, %s"):format(actionIndex, name, skill and skill.name or action.type))
    local window = findOpenWindow()
    if not (window and actor) then return end
    window.roundLabel.text = roundText(action.cur_id)
    if skill then window.skillLabel.text = name .. " · " .. skill.name end
end

function fight:setSpeed(newSpeed)
    fightSpeed = newSpeed
    self.speedButton.label = "× " .. fightSpeed
    playManager():setFightPlaySpeed(fightSpeed)
end

function fight:pause(isPaused)
    self.isPaused = isPaused
    self.pauseButton.label = isPaused and "继续" or "暂停"
    playManager():updateGamePause(isPaused)
end

--- Hides the fight's window during an ultra skill, which has a stage of its own. The screen is dark for a
--- moment while that stage is built.
function fight.onUltraSkill(_, isStageShown)
    local window = findOpenWindow()
    if not (window and fightRecord) or fightRecord.isAbandoned then return end  -- after a logout there is no fight
    -- Ordinary skills also raise this event when they end.
    if window.content.shown ~= isStageShown then return end
    window.content.shown = not isStageShown
    if not isStageShown then return end
    local blackCover = UICreate.createUIAtlasImage(window.windowObj, "commonAtlas", "ui_common_black100",
                                                   0, 0, 4000, 4000)
    Tween.number(2, 0, 0.5 / fightSpeed, function(opacity)
        if window.isBuilt then blackCover.alpha = math.min(opacity, 1) end
    end).onEnd = function()
        if window.isBuilt then blackCover:dispose() end
    end
end

function resultWindow:build()
    look.createSprite(self.content, "panel", 0, 0, 440, 248)
    self.resultLabel = look.createTitle(self.content, "", 0, 76)
    self.messageLabel = look.createTitle(self.content, "", 0, 28, look.textColour)
    self.messageLabel.fontSize = 20
    look.createButton(self.content, "回镇上", 0, -56, 304, "gold"):addClickFuntion(self, fight.leave)
end

function resultWindow:show(hasWon)
    self.resultLabel.text = hasWon and "胜利" or "落败"
    self.messageLabel.text = hasWon and "山路又通了，镇上在等你们。" or "今晚先回去，养好伤再来。"
    LuaUtil.playMusic(hasWon and "ui_reward" or "ui_close")
end

-- Going to the arena, and back to the town.

local function openScene(sceneId, onLoaded)
    Scene3DManager.instance:OpenSceneBySceneId(sceneId, fight, onLoaded, true)
end

--- Asks the server for a fight. onFightRecord() gets the answer.
function fight.requestFight() messages.send(10102025, {role_id = tostring(GlobalVar.roleId)}) end

function fight.onFightRecord(_, packet)
    local window = townWindow.latestInstance
    if fightRecord or not (window and window.isBuilt) then return end  -- the player has left the town meanwhile
    local newRecord = messages.decode(packet.id, packet.data)
    if #newRecord.att_side == 0 then return end  -- the server has sent no fight
    fightRecord, actionIndex, hasBegun = newRecord, 0, false
    playManager().isInFight = true
    townWindow:close()
    openScene(fightRecord.id, fight.onArenaLoaded)
end

function fight.onArenaLoaded(_, _, errorId)
    if not fightRecord or fightRecord.missingModels then return end
    if errorId ~= 0 then
        OperateAlert.show "前面的山路还没有加载好，请检查网络后再出发"
        return fight.leave()
    end
    thingUtil():initSceneSound(fightRecord.id)
    fightRecord.missingModels = {}
    for side, fighters in pairs {[leftSide] = fightRecord.att_side, [rightSide] = fightRecord.def_side} do
        for _, fighter in ipairs(fighters) do
            fightRecord.missingModels[fighter.id] = true
            addFighter(fighter, side)
        end
    end
    callLater(5, fight.begin)  -- the fight also begins if a model can't be loaded
end

function fight.onModelLoaded(fighterId)
    if not fightRecord then return end
    fightRecord.missingModels[fighterId] = nil
    if not next(fightRecord.missingModels) then fight.begin() end
end

function fight.begin()
    if hasBegun then return end
    hasBegun = true
    fight.setView(1)
    fight:open()
end

--- Called when the fight's window has opened. All files that the skills need are loaded by then.
function fight:show()
    townWindow.closeLoadingScreen()
    for _, fighters in ipairs {fightRecord.att_side, fightRecord.def_side} do
        for _, fighter in ipairs(fighters) do findFighter(fighter.id):forceUpdate(showOffAction, true, 1) end
    end
    callLater(1.2, fight.playNextAction)
end

--- If `viewType` is 1, the camera swings slowly around the middle of the arena. With 0, it stops.
function fight.setView(viewType)
    playManager():setFightViewType(viewType, viewType == 0 and -1 or fightRecord.id)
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
    if not fightRecord then return end
    if not fightRecord.isAbandoned then stopFight() end
    local sceneId = fightRecord.id
    fightRecord, fighterCards = nil, nil
    thingUtil():removeThingsByFormationType(-1, sceneId)  -- -1: the fighters of both sides
end

--- Returns to the town. The fighters stay until the town is loaded, or the player would see an empty arena.
function fight.leave()
    if not fightRecord or fightRecord.isAbandoned then return end
    fightRecord.isAbandoned = true
    if findOpenWindow() then findOpenWindow().content.shown = false end
    resultWindow:close()
    stopFight()
    openScene(townSceneId, fight.onTownLoaded)
end
resultWindow.onBackKey = fight.leave

function fight.onTownLoaded()
    fight.clear()
    fight:close()
    townWindow.onReturn()
end

function fight.start()
    townWindow.onSetOut = fight.requestFight
    LuaUtil.addLuaMsg(50102025, fight, fight.onFightRecord, false)
    MsgUtil.addEventListener("ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW", fight, fight.onUltraSkill)
    DataCenter.fightManager.doActuallyExitFight = fight.clear
end

return fight
