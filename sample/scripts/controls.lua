-- The gallery: every control in each of its states, built by the same calls as the game's screens. It is the place to
-- begin when you make a new screen. `./run gallery` opens it, and `call showControls Inputs` in a recording one of its
-- pages.

local look = require "look"
local list = require "list"
local actors = require "actors"
local structures = require "tables.tb_structure"
local atlas, styles = look.atlas, look.styles
local letters, faint, gold, onGold = look.letters, look.faint, look.gold, look.onGold
local write, colour = look.write, look.colour

local gallery = {pages = {}, heroes = {}}

--- Writes what happened last at the foot of the screen.
local function tell(...)
    gallery.last.text = table.concat({...}, " ")
end

--- Writes a note below a control.
local function note(parent, text, x, y)
    local label = write(parent, text, x, y, 16, faint)
    label.pivot = Widget.Pivot.centre
    label.alignment = 2
    return label
end

--- A panel with a title. Places on it count from its upper left corner, downward with a minus.
local function card(title, x, y, width, height)
    local place = UICreate.createHolon(gallery.page, x, y)
    UICreate.createUIAtlasImage(place, atlas, "panel", width / 2, -height / 2, width, height):setDepth(1)
    write(place, title, 24, -32, 20, gold)
    return place
end

--- Functions for events. The first argument of each is this table.
local heard = {}
function heard.click(_, object) tell("pressed:", object.name) end
function heard.tick(_, isTicked) tell("ticked:", tostring(isTicked)) end
function heard.slide(_, value) tell("value:", value) end
function heard.write(_, text) tell("written:", text) end
function heard.nothing() end
function heard.link(_, address) tell("link:", address) end

gallery.pages[1] = {name = "Buttons", title = "Buttons 按钮", show = function()
    local place = card("Button", -392, 272, 492, 408)
    local function button(text, x, y, state)
        local made = UICreate.createButton(place, text, x, y, 136, 72)
        made.name = text
        made:setDepth(4)
        made:addClickFuntion(heard, heard.click)
        note(place, state, x, y - 50)
        return made
    end
    button("Set out", 92, -96, "free")
    button("Rest", 246, -96, "not enabled"):setBtnEnable(false)
    button("Again", 400, -96, "counts down"):setDisableTime(30)
    local call = button("Fight", 92, -212, "the one to press")
    call:setStyle(styles.gold)
    call.txt.colorStr = onGold
    button("Leave", 246, -212, "danger"):setStyle(styles.danger)
    button("灰色", 400, -212, "grey"):setGray(true)
    local dice = button("", 92, -328, "with an icon")
    dice.name = "Dice"
    dice:setIcon(atlas, "dice", 0, 1, 1)
    local long = UICreate.createButton(place, "Lagerfeuer anzünden 点火", 323, -328, 290, 72)
    long:setIcon(atlas, "lantern", -120, 1, 0.8)
    long.txt:setLocation(12, 0)
    long.fontSize = 20
    long:setDepth(4)
    long:addClickFuntion(heard, heard.click)
    note(place, "a long caption", 323, -378)

    place = card("CheckBox", 124, 272, 492, 240)
    local function box(text, x, y, isTicked)
        local made = UICreate.createCheckBox(place, text, x, y, 180, 40)
        made.selected = isTicked
        made:setDepth(4)
        made:addBoxChange(heard, heard.tick)
        return made
    end
    box("Sound", 44, -88, true)
    box("Vibration", 44, -140, false)
    box("同意用户协议", 44, -192, true)
    box("grey", 284, -88, true):setGray(true)
    local off = box("not enabled", 284, -140, false)
    off:setBoxEnable(false)
    off.txt.colorStr = faint
    box("", 284, -192, true)
end}

gallery.pages[2] = {name = "Texts", title = "Texts 文字", show = function()
    local place = card("TextField", -392, 272, 492, 292)
    write(place, "余烬镇 Emberhill, a title", 24, -76, 26, gold)
    write(place, "What one reads: 人们回家了，英雄出发了。", 24, -116, 20)
    write(place, "Notes, never smaller than this. 备注", 24, -150, 16, faint)
    write(place, "Alma lights [FFB547]the last lantern[-] [b]on[/b] the hill.", 24, -188, 20)
    local links = "See [6FB7FF][url=town]the town[/url][-] or [6FB7FF][url=hero]a hero[/url][-]."
    local link = write(place, links, 24, -224, 20)
    link:addUrlClickFuntion(heard, heard.link)
    for kind = 0, 3 do write(place, "Font " .. kind .. " 字", 24 + kind * 112, -260, 20).fontType = kind end

    place = card("Effects", 124, 272, 492, 292)
    for effect, name in ipairs {"Shadow 阴影", "Outline 描边", "Full outline 粗描边"} do
        local text = write(place, name, 24, -40 - effect * 44, 26)
        text.effectStyle = effect
        text:setEffectDistance(effect == 1 and 2 or 1, effect == 1 and 2 or 1)
        text.effectColorStr = colour(effect == 1 and "0E1424" or "C9432A")
    end
    local dusk = write(place, "Gradient 渐变", 24, -222, 32)
    dusk.applyGradient = 1
    dusk.gradientTop, dusk.gradientBottom = colour "FFE3A8", colour "F0603C"
    write(place, "grey", 280, -84, 20):setGray(true)
    local wide = write(place, "wide 字距", 280, -128, 20)
    wide.spacingX = 4

    place = card("In a box", -392, -36, 1008, 196)
    local long = "A text that is longer than the room that it has, whatever it says. 这段文字比它的位置长，无论它说什么。"
    local short = "Some words in two lines 两行文字"
    for i, kind in ipairs {
        {"shrinks", Label.Overflow.shrink}, {"is cut", Label.Overflow.clamp},
        {"as high as its text", Label.Overflow.resizeHeight, 1, short}, {"centred", Label.Overflow.clamp, 2, short},
        {"to the right", Label.Overflow.clamp, 3, short}
    } do
        local x = 24 + (i - 1) * 194
        UICreate.createUIAtlasImage(place, atlas, "input", x + 92, -100, 184, 84):setDepth(3)
        local text = UICreate.createLabel(place, kind[4] or long, x + 10, -64, 164, 72, 16)
        text.pivot = Widget.Pivot.upperLeft
        text.overflowMethod = kind[2]
        text.alignment = kind[3] or 1
        text.colorStr = letters
        text:setDepth(6)
        note(place, kind[1], x + 92, -164)
    end
end}

gallery.pages[3] = {name = "Inputs", title = "Inputs 输入", show = function()
    local place = card("TextInput", -392, 272, 1008, 380)
    local function input(state, column, row, text, hint)
        local x, y = 24 + (column - 1) * 328, -84 - (row - 1) * 104
        local frame = UICreate.createUIAtlasImage(place, atlas, "input", x + 152, y, 304, 56)
        frame:setDepth(3)
        local made = UICreate.createInput(place, "", x + 16, y, 272, 40, 20)
        made.defaultText = hint or ""
        made.text = text or ""
        made:setDepth(4)
        made:setLuaCallBackFuc(heard, heard.write)
        note(place, state, x + 152, y - 44)
        return made
    end
    input("empty, with a hint", 1, 1, "", "Your name 名字")
    input("written", 2, 1, "Alma 阿尔玛")
    gallery.focused = input("being written", 3, 1, "Emberhill")
    gallery.focused:onUpdateLabel()
    input("no more than 12 bytes", 1, 2, "", "12"):setByteLenLimit(12)
    input("digits only", 2, 2, "", "0"):setOnlyInputUint(true)
    input("longer than its room", 3, 2, "The lantern on the hill is lit every evening 每天晚上")
    local golden = input("in a colour", 1, 3, "余烬镇")
    golden.colorStr = gold
    local off = input("not enabled", 2, 3, "Not now")
    off.inputMouseEnable = false
    off.colorStr = faint
    input("grey", 3, 3, "grey"):setGray(true)
end}

gallery.pages[4] = {name = "Bars", title = "Bars and numbers 进度", show = function()
    local place = card("ProgressBar", -392, 272, 492, 392)
    local function bar(face, x, y, width, value)
        local made = UICreate.createProgressBar(place, atlas, "bar_back", atlas, face, x + width / 2, y, width, 20)
        made:setBarOffset(4, 4)
        made:setDepth(4)
        made:setValue(value)
        return made
    end
    for i, value in ipairs {0, 8, 64, 100} do
        local made = bar("bar", 24, -40 - i * 36, 320, value)
        write(place, value .. " %", 364, -40 - i * 36, 16, faint)
        made:setProLightShow(value > 0 and value < 100)
    end
    local health = bar("health", 24, -224, 320, 0)
    health:setMaxValue(5200)
    health:setText "{1} / 5200"
    health:setNumTxtSize(200, 20)
    health.txt.fontSize = 16
    health:setValue(3120)
    health:setProLightShow(false)
    write(place, "a text", 364, -224, 16, faint)
    local slider = bar("mana", 24, -272, 320, 0)
    slider:createSlider(atlas, "knob")
    slider:setBarBgBoxClliderSize(352, 48, 0)  -- large enough for a thumb
    slider:addSlidingFun(heard, heard.slide)
    slider:setValue(30)
    write(place, "drag it", 364, -272, 16, faint)
    local filled = UICreate.createProgressBar(place, atlas, "bar_back", atlas, "bar_whole", 184, -320, 320, 20, true)
    filled:setBarOffset(4, 4)
    filled:setDepth(4)
    filled:setValue(50)
    filled:setProLightShow(false)
    write(place, "filled", 364, -320, 16, faint)

    place = card("NumberImage", 124, 272, 492, 392)
    local function number(text, x, y, align, state)
        local row = UICreate.createNumberImage(place, "number", "number_0", x, y, 36, 48)
        row:setDepth(4)
        row.align = align
        row.spaceX = 26
        row.num = text
        write(place, state, 300, y, 16, faint)
        return row
    end
    number("12:45", 48, -88, 1, "from the left")
    number("+360", 140, -148, 2, "about the middle")
    number("7/10", 230, -208, 3, "to the right")
    local filledUp = number("7", 48, -268, 1, "three digits at least")
    filledUp.minFix = 3
    filledUp.num = "7"
    number("50%", 48, -328, 1, "grey"):setGray(true)
end}

gallery.pages[5] = {name = "Pictures", title = "Pictures 图片", show = function()
    local place = card("Image", -392, 272, 1008, 304)
    local function picture(state, x, y, width, height)
        local image = UICreate.createImage(place, "/images/landscape.png", x, y, width or 148, height or 84)
        image:setDepth(4)
        note(place, state, x, y - 58)
        return image
    end
    picture("as it is", 98, -98)
    picture("a part", 258, -98):setUVRect(Vector4(0, 0, 0.5, 0.5))
    local spare = picture("in its place", 418, -98)
    spare:setDefUrl("/images/landscape.png", false)
    spare:setUrl "/images/missing.png"
    picture("grey", 578, -98):setGray(true)
    picture("faint", 738, -98).alpha = 0.4
    local blurred = picture("blurred", 898, -98)
    blurred.needBlur = true
    blurred:updateBlur()
    local portrait = picture("a portrait", 98, -216, 84, 84)
    portrait:setUVRect(Vector4(0.4, 0, 1, 0.5625))
    portrait:setRoundSize(0, 0.68, 0.5, 0.5)
    picture("round corners", 258, -216):setRoundSize(1, 0.5, 0.5, 0.2)
    local filled = picture("filled", 418, -216)
    filled.imgTypeNum = 3
    filled.fillDirection = PictureWidget.FillDirection.round360
    filled.fillAmount = 0.7
    picture("mirrored", 578, -216):setScale(-1, 1, 1)
    picture("turned", 738, -216, 110, 62):setRot(0, 0, 0.087, 0.996)

    place = card("AtlasImage", -392, -48, 1008, 184)
    local function sprite(name, state, x, width, height)
        local image = UICreate.createUIAtlasImage(place, atlas, name, x, -92, width, height)
        image:setDepth(4)
        note(place, state, x, -150)
        return image
    end
    sprite("lantern", "its own size", 84, 0, 0)
    sprite("gold", "border kept", 226, 148, 64)
    sprite("gold", "stretched", 386, 148, 64).type = PictureWidget.DrawType.simple
    local part = sprite("gold", "filled", 546, 148, 64)
    part.type = PictureWidget.DrawType.filled
    part.fillAmount = 0.6
    for i, name in ipairs {"sword", "magic", "moon", "news", "person"} do
        local icon = sprite(name, "", 620 + i * 64, 0, 0)
        if i == 3 then icon:setGray(true) end
    end
    note(place, "icons, the third is grey", 812, -150)
end}

--- Makes an object that reacts to touches itself. It lies behind the controls that are put into it.
local function touchable(place, class, x, y, width, height)
    require "engine.BoxCollider"
    local object = UICreate.createHolon(place, x, y)
    object:add "BoxCollider".size = Vector3(width, height, 0)
    return object:add(class), object
end

-- What the toolkit has beside the controls. Its components never go onto a control, which would take them along into
-- its pool, but onto objects of the screen.
gallery.pages[6] = {name = "Toolkit", title = "Lists and movement 列表", show = function()
    local place = card("GridTable, Panel, ScrollBar; a list", -392, 272, 492, 408)
    local view = UICreate.createHolon(place, 122, -220)
    local panel = view:add "Panel"
    panel.depth, panel.clipping = 6001, DrawCall.Clipping.soft
    panel.clipRegion = Vector4(0, 0, 196, 320)
    local grid = UICreate.createHolon(view, -98, 160)
    local rows = grid:add "GridTable"
    rows.columns, rows.padding = 1, Vector2(0, 4)
    for i = 1, 12 do
        local row = UICreate.createHolon(grid)
        UICreate.createUIAtlasImage(row, atlas, "row", 0, 0, 196, 56):setDepth(1)
        UICreate.createUIAtlasImage(row, atlas, i % 2 == 0 and "sword" or "magic", -70, 0, 0, 0):setDepth(2)
        local name = UICreate.createLabel(row, "英雄 " .. i, -44, 0, 130, 30, 20)
        name.colorStr = letters
        name:setDepth(2)
    end
    local scroll, object = touchable(place, "ScrollBar", 238, -220, 32, 320)
    local back = UICreate.createUIAtlasImage(object, atlas, "bar_back", 0, 0, 16, 320)
    back:setDepth(3)
    local bar = UICreate.createUIAtlasImage(object, atlas, "bar", 0, 0, 12, 160)
    bar:setDepth(4)
    scroll.back, scroll.bar, scroll.isUpward, scroll.barSize = back.widget, bar.widget, true, 320 / (12 * 64)
    scroll.onChange = function()
        grid.transform.localPosition = Vector3(-98, 160 + (1 - scroll.value) * (12 * 64 - 320), 0)
    end
    scroll.value = 1

    -- This list has no scroll bar: a finger moves it.
    local things = list(place, 366, -220, 204, 320, 64)
    things.panel.depth = 6001
    function things.build(row) row.name = write(row.place, "", 16, 0, 20) end
    function things.fill(row, name) row.name.text = name end
    function things.onTap(name) tell("chosen:", name) end
    local names = {}
    for i = 1, 1000 do names[i] = "东西 " .. i end
    things:show(names)

    place = card("Toggle, Slider", 124, 272, 492, 192)
    for i, name in ipairs {"Day", "Dusk", "Night"} do
        local toggle, object = touchable(place, "Toggle", 92 + (i - 1) * 154, -88, 136, 72)
        UICreate.createUIAtlasImage(object, atlas, "tab", 0, 0, 136, 64):setDepth(3)
        local mark = UICreate.createUIAtlasImage(object, atlas, "tab_chosen", 0, 0, 136, 64)
        mark:setDepth(4)
        local caption = note(object, name, 0, 2)
        caption.fontSize, caption.colorStr = 20, letters
        toggle.mark, toggle.group, toggle.isOn = mark.widget, 1, i == 2
        toggle.onChange = function() if toggle.isOn then tell("chosen:", name) end end
    end
    local slider, object = touchable(place, "Slider", 246, -154, 444, 40)
    local back = UICreate.createUIAtlasImage(object, atlas, "bar_back", 0, 0, 444, 20)
    back:setDepth(3)
    local bar = UICreate.createUIAtlasImage(object, atlas, "mana", 0, 0, 444, 16)
    bar:setDepth(4)
    slider.back, slider.bar, slider.steps, slider.value = back.widget, bar.widget, 11, 0.4
    slider.onChange = function() tell("value:", slider.value) end

    place = card("Tweens", 124, 56, 492, 192)
    local function moving(name, state, x)
        local object = UICreate.createHolon(place, x, -96)
        UICreate.createUIAtlasImage(object, atlas, name, 0, 0, 48, 48):setDepth(4)
        note(place, state, x, -152)
        return object
    end
    for _, tween in ipairs {
        RotationTween.begin(moving("lantern", "turns", 72), 0.9, Vector3(0, 0, 20)),
        ScaleTween.begin(moving("magic", "grows", 188), 0.7, Vector3(1.3, 1.3, 1)),
        PositionTween.begin(moving("sword", "moves", 304), 0.6, Vector3(324, -86, 0)),
    } do
        tween.style = WidgetTween.Style.pingPong
        tween.ease = 4  -- inOutSine
    end
end}

gallery.pages[7] = {name = "Video", title = "Video 视频", show = function()
    local place = card("Video", -392, 272, 1008, 536)
    local video = UICreate.createVideo(place, "", 356, -240, 664, 347)
    video:setDepth(3)
    local other = UICreate.createImage(place, "", 846, -139, 276, 144)
    other:setDepth(3)
    other:setEnable(false)  -- until there is a picture
    video:setOuterImage(other)
    note(place, "the same elsewhere", 846, -228)
    video.url = "/video/LoginBgVideo230113.mp4"
    for i, name in ipairs {"play", "pause", "stop"} do
        local made = UICreate.createButton(place, name, 92 + (i - 1) * 154, -468, 136, 72)
        made:setDepth(4)
        made:addClickFuntion(heard, function()
            tell("picture:", tostring(video:frame()), "of", string.format("%.1f s", video.length))
            video[name](video)
        end)
    end
end}

gallery.pages[8] = {name = "Models", title = "Models 模型", show = function()
    local place = card("UIModelTexture: a finger turns them", -392, 272, 1008, 416)
    local actions = {"stand", "walk", "attack", "skill"}
    for i, name in ipairs {"zs", "fs", "qs", "gugu"} do
        local x = 130 + (i - 1) * 249
        UICreate.createUIAtlasImage(place, atlas, "card", x, -188, 233, 264):setDepth(2)
        local hero = UIModelTexture(place)
        hero:init(Vector2(x, -188), Vector2(225, 256), 3, Vector3(0, 200, 0), Vector2(0, 0), 0)
        hero:setCamView(30)
        hero:setCamPos(x, 340, 3200)
        hero.uiEffect:setScale(380, 380, 380)
        hero:setUrl("/models/" .. name, name)
        table.insert(gallery.heroes, hero)
        hero:setRotEnable(true, x, -188, 225, 256, 5)
        local action = 0
        local act = UICreate.createButton(place, actions[1], x, -364, 168, 72)
        act:setDepth(4)
        act:addClickFuntion(heard, function()
            action = (action + 1) % #actions
            act.label = actions[action + 1]
            hero:setAction(action)
        end)
    end

    -- Half of the chart is scrolled away, and must be cut off where its panel ends.
    place = card("UIDrawGraph", -392, -160, 320, 168)
    local view = UICreate.createHolon(place, 140, -100)
    local panel = view:add "Panel"
    panel.depth, panel.clipping = 6001, DrawCall.Clipping.soft
    panel.clipRegion = Vector4(0, 0, 232, 112)
    local list = UICreate.createHolon(view)
    local back = UICreate.createUIAtlasImage(list, atlas, "card", 0, 0, 232, 224)
    back:setDepth(2)
    local chart = UIDrawGraph(list)
    chart:addVector3(0, 0, 0)
    for i = 0, 5 do
        local angle, reach = math.rad(i * 60), 60 + (i * 7 % 5) * 10
        chart:addVector3(math.sin(angle) * reach, math.cos(angle) * reach, 0)
        chart:addTriangles(0, i + 1, (i + 1) % 6 + 1)
    end
    chart:refreshDraw()
    chart:setRenderQueue(back, 1)
    local scroll, object = touchable(place, "ScrollBar", 284, -100, 40, 112)
    local groove = UICreate.createUIAtlasImage(object, atlas, "bar_back", 0, 0, 16, 112)
    groove:setDepth(3)
    local bar = UICreate.createUIAtlasImage(object, atlas, "bar", 0, 0, 12, 56)
    bar:setDepth(4)
    scroll.back, scroll.bar, scroll.isUpward, scroll.barSize = groove.widget, bar.widget, true, 0.5
    scroll.onChange = function() list.transform.localPosition = Vector3(0, 56 - scroll.value * 112, 0) end
    scroll.value = 0

    place = card("UIEffect between two", -48, -160, 320, 168)
    local behind = UICreate.createUIAtlasImage(place, atlas, "row", 124, -100, 196, 108)
    behind:setDepth(2)
    local before = UICreate.createUIAtlasImage(place, atlas, "tab", 236, -122, 136, 64)
    before:setDepth(7)
    local sparks = UICreate.createUIEffect(place, "/models/glimmer", "glimmer", 148, -100)
    sparks:setScale(84, 84, 84)
    sparks:SetRenderQueue(behind, 1, UIEffect.JustOne)

    place = card("A flat figure", 296, -160, 320, 168)
    local owl = UICreate.createUIEffect(place, "/models/owl", "owl", 84, -154)
    owl:setScale(96, 96, 96)
    local wave = UICreate.createButton(place, "wave", 226, -100, 136, 72)
    wave:setDepth(4)
    local isWaving = false
    wave:addClickFuntion(heard, function()
        isWaving = not isWaving
        wave.label = isWaving and "rest" or "wave"
        owl:setSinewAnimationName(isWaving and "owl_wave" or "owl_sit")
    end)
    local perch = UICreate.createUIAtlasImage(place, atlas, "card", 84, -100, 132, 112)
    perch:setDepth(2)
    owl:SetRenderQueue(perch, 1, UIEffect.NormalSort)
    table.insert(gallery.heroes, sparks)
    table.insert(gallery.heroes, owl)
end}

--- Hides all other windows while the world behind them is shown.
local function showWorld(isShown)
    for _, window in ipairs(gallery.covers or {}) do
        if engine.Tracked.isAlive(window) then window.shown = true end
    end
    gallery.covers = {}
    gallery.town:setEnable(not isShown)
    if not isShown then return end
    gallery.root.parent:children():forEach(function(window)
        if window == gallery.root or not window.shown then return end
        window.shown = false
        table.insert(gallery.covers, window)
    end)
end

local construction = 18  -- a kind of things

--- Adds the buildings of a place. In the game the core does this when the player enters it.
local function buildHouses(place)
    for id, row in pairs(structures) do
        if row.sceneId == place and not ThingUtil.instance:getThingById(id, place) then
            local house = StructureData()
            house.objId, house.roleId, house.kind, house.mustShow = id, id, construction, true
            house.px, house.py, house.pz = unpack(row.showPos)
            house.dir, house.nickname, house.isShowName = row.dir, row.name, true
            ThingUtil.instance:addConstruction(place, house)
        end
    end
end

local function openPlace(number)
    Scene3DManager.instance:OpenSceneBySceneId(number, gallery, function() buildHouses(number) end, false)
end

--- Shows the place with this number, without any windows.
function showPlace(number)
    if not gallery.root then showControls() end
    showWorld(true)
    gallery.root.shown = false
    openPlace(tonumber(number))
end

-- Behind this page lies a scene, where a press chooses an actor.
gallery.pages[9] = {name = "Actors", title = "Actors 角色", hide = actors.close, show = function()
    showWorld(true)
    actors.open()
    look.sprite(gallery.page, "card", -292, 312, 200, 48)
    -- A sprite from the atlas of the flying numbers keeps that loaded, so that they show as soon as somebody is hit.
    UICreate.createUIAtlasImage(gallery.page, "fightNumAtlas", "plaque", -288, -330, 240, 36)
    tell "press somebody"
    local field = UICreate.createUIAtlasImage(gallery.page, "commomAtlas", "ui_black50", 112, 36, 1008, 500)
    field.alpha, field.clickScale, field.clickSound = 0.01, false, ""
    field:addClickFuntion(heard, function()
        tell("found:", actors.choose(engine.Input.getInstance().pointer) or "nobody")
    end)
    for i, act in ipairs(actors.acts) do
        local made = UICreate.createButton(gallery.page, act[1], -328 + (i - 1) * 126, -268, 120, 72)
        made:setDepth(4)
        made:addClickFuntion(heard, function() actors.act(i) end)
    end
    for i, place in ipairs {{"Town", 10104}, {"Hall", 10108}, {"Arena", 10201}} do
        local made = UICreate.createButton(gallery.page, place[1], 256 + (i - 1) * 144, 300, 136, 72)
        made:setDepth(4)
        made:addClickFuntion(heard, function() openPlace(place[2]) end)
    end
end}

--- Gives the controls of the last page back to their pools, and removes everything else on it.
local function clearPage()
    if gallery.shown and gallery.shown.hide then gallery.shown.hide() end
    for _, hero in ipairs(gallery.heroes) do hero:dispose() end
    gallery.heroes = {}
    if gallery.page then WindowMananger.returnToPool(gallery.page.transform) end
    if gallery.page then gallery.page:destroy() end
    gallery.page = nil
end

local function open(page)
    clearPage()
    gallery.shown = page
    showWorld(false)
    gallery.page = UICreate.createHolon(gallery.root)
    gallery.title.text = page.title
    tell ""
    for _, each in ipairs(gallery.pages) do
        each.button:setStyle(each == page and styles.chosen or styles.tab)
    end
    page.show()
end

function showControls(name)
    if gallery.root then gallery.root:destroy() end
    gallery.page = nil
    gallery.root = UICreate.createHolon(engine.SceneObject.find "uiContainer")
    gallery.root:add "Panel".depth = 6000
    local town = UICreate.createImage(gallery.root, "/images/landscape.png", 0, 0, 1280, 720)
    gallery.town = town
    town.resetBgSize = true
    town.color = Colour(0.3, 0.32, 0.4, 1)
    town.clickScale = false
    town:addClickFuntion(heard, heard.nothing)  -- so that a press reaches nothing behind it
    town:setDepth(0)
    gallery.title = write(gallery.root, "", -376, 312, 26, gold)
    gallery.last = write(gallery.root, "", -376, -328, 16, faint)

    local first
    for i, page in ipairs(gallery.pages) do
        page.button = UICreate.createButton(gallery.root, page.name, -512, 308 - (i - 1) * 77, 192, 72)
        page.button:setDepth(3)
        page.button:addClickFuntion(page, open)
        if i == 1 or page.name == name then first = page end
    end
    open(first)
end
