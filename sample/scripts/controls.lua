-- The gallery shows all controls of the game in all their states, created by the same calls as the game's
-- windows. When you make a new window, begin here. `./run gallery` opens the gallery. In a recording for
-- `./run --play`, `call showControls Inputs` opens one of its pages.

local look = require "look"
local list = require "list"
local actors = require "actors"
local structures = require "tables.tb_structure"
local atlas, styles = look.atlas, look.styles
local letters, faint, gold, onGold = look.letters, look.faint, look.gold, look.onGold
local write, colour = look.write, look.colour

local gallery = {pages = {}, heroes = {}}

--- Writes the latest event at the bottom of the screen.
local function showEvent(...)
    gallery.latestEvent.text = table.concat({...}, " ")
end

--- Writes a note below a control.
local function note(parent, text, x, y)
    local label = write(parent, text, x, y, 16, faint)
    label.pivot = Widget.Pivot.centre
    label.alignment = 2
    return label
end

--- Creates a panel with a title. Positions on it are relative to its upper left corner, so y is negative.
local function card(title, x, y, width, height)
    local parent = UICreate.createHolon(gallery.page, x, y)
    UICreate.createUIAtlasImage(parent, atlas, "panel", width / 2, -height / 2, width, height):setDepth(1)
    write(parent, title, 24, -32, 20, gold)
    return parent
end

--- Callbacks of the controls. Each gets this table as its first argument.
local callbacks = {}
function callbacks.click(_, object) showEvent("pressed:", object.name) end
function callbacks.tick(_, isTicked) showEvent("ticked:", tostring(isTicked)) end
function callbacks.slide(_, value) showEvent("value:", value) end
function callbacks.write(_, text) showEvent("written:", text) end
function callbacks.nothing() end
function callbacks.link(_, address) showEvent("link:", address) end

gallery.pages[1] = {name = "Buttons", title = "Buttons 按钮", show = function()
    local parent = card("Button", -392, 272, 492, 408)
    local function button(text, x, y, state)
        local control = UICreate.createButton(parent, text, x, y, 136, 72)
        control.name = text
        control:setDepth(4)
        control:addClickFuntion(callbacks, callbacks.click)
        note(parent, state, x, y - 50)
        return control
    end
    button("Set out", 92, -96, "free")
    button("Rest", 246, -96, "not enabled"):setBtnEnable(false)
    button("Again", 400, -96, "counts down"):setDisableTime(30)
    local goldButton = button("Fight", 92, -212, "the one to press")
    goldButton:setStyle(styles.gold)
    goldButton.txt.colorStr = onGold
    button("Leave", 246, -212, "danger"):setStyle(styles.danger)
    button("灰色", 400, -212, "grey"):setGray(true)
    local dice = button("", 92, -328, "with an icon")
    dice.name = "Dice"
    dice:setIcon(atlas, "dice", 0, 1, 1)
    local longButton = UICreate.createButton(parent, "Lagerfeuer anzünden 点火", 323, -328, 290, 72)
    longButton:setIcon(atlas, "lantern", -120, 1, 0.8)
    longButton.txt:setLocation(12, 0)
    longButton.fontSize = 20
    longButton:setDepth(4)
    longButton:addClickFuntion(callbacks, callbacks.click)
    note(parent, "a long caption", 323, -378)

    parent = card("CheckBox", 124, 272, 492, 240)
    local function checkBox(text, x, y, isTicked)
        local control = UICreate.createCheckBox(parent, text, x, y, 180, 40)
        control.selected = isTicked
        control:setDepth(4)
        control:addBoxChange(callbacks, callbacks.tick)
        return control
    end
    checkBox("Sound", 44, -88, true)
    checkBox("Vibration", 44, -140, false)
    checkBox("同意用户协议", 44, -192, true)
    checkBox("grey", 284, -88, true):setGray(true)
    local disabledBox = checkBox("not enabled", 284, -140, false)
    disabledBox:setBoxEnable(false)
    disabledBox.txt.colorStr = faint
    checkBox("", 284, -192, true)
end}

gallery.pages[2] = {name = "Texts", title = "Texts 文字", show = function()
    local parent = card("TextField", -392, 272, 492, 292)
    write(parent, "余烬镇 Emberhill, a title", 24, -76, 26, gold)
    write(parent, "What one reads: 人们回家了，英雄出发了。", 24, -116, 20)
    write(parent, "Notes, never smaller than this. 备注", 24, -150, 16, faint)
    write(parent, "Alma lights [FFB547]the last lantern[-] [b]on[/b] the hill.", 24, -188, 20)
    local links = "See [6FB7FF][url=town]the town[/url][-] or [6FB7FF][url=hero]a hero[/url][-]."
    local link = write(parent, links, 24, -224, 20)
    link:addUrlClickFuntion(callbacks, callbacks.link)
    for kind = 0, 3 do write(parent, "Font " .. kind .. " 字", 24 + kind * 112, -260, 20).fontType = kind end

    parent = card("Effects", 124, 272, 492, 292)
    for effect, name in ipairs {"Shadow 阴影", "Outline 描边", "Full outline 粗描边"} do
        local text = write(parent, name, 24, -40 - effect * 44, 26)
        text.effectStyle = effect
        text:setEffectDistance(effect == 1 and 2 or 1, effect == 1 and 2 or 1)
        text.effectColorStr = colour(effect == 1 and "0E1424" or "C9432A")
    end
    local dusk = write(parent, "Gradient 渐变", 24, -222, 32)
    dusk.applyGradient = 1
    dusk.gradientTop, dusk.gradientBottom = colour "FFE3A8", colour "F0603C"
    write(parent, "grey", 280, -84, 20):setGray(true)
    local wide = write(parent, "wide 字距", 280, -128, 20)
    wide.spacingX = 4

    parent = card("In a box", -392, -36, 1008, 196)
    local longText = "A text that is longer than the room that it has, whatever it says. 这段文字比它的位置长，无论它说什么。"
    local shortText = "Some words in two lines 两行文字"
    for i, kind in ipairs {
        {"shrinks", Label.Overflow.shrink}, {"is cut", Label.Overflow.clamp},
        {"as high as its text", Label.Overflow.resizeHeight, 1, shortText},
        {"centred", Label.Overflow.clamp, 2, shortText},
        {"to the right", Label.Overflow.clamp, 3, shortText}
    } do
        local x = 24 + (i - 1) * 194
        UICreate.createUIAtlasImage(parent, atlas, "input", x + 92, -100, 184, 84):setDepth(3)
        local text = UICreate.createLabel(parent, kind[4] or longText, x + 10, -64, 164, 72, 16)
        text.pivot = Widget.Pivot.upperLeft
        text.overflowMethod = kind[2]
        text.alignment = kind[3] or 1
        text.colorStr = letters
        text:setDepth(6)
        note(parent, kind[1], x + 92, -164)
    end
end}

gallery.pages[3] = {name = "Inputs", title = "Inputs 输入", show = function()
    local parent = card("TextInput", -392, 272, 1008, 380)
    local function input(state, column, row, text, hint)
        local x, y = 24 + (column - 1) * 328, -84 - (row - 1) * 104
        local frame = UICreate.createUIAtlasImage(parent, atlas, "input", x + 152, y, 304, 56)
        frame:setDepth(3)
        local control = UICreate.createInput(parent, "", x + 16, y, 272, 40, 20)
        control.defaultText = hint or ""
        control.text = text or ""
        control:setDepth(4)
        control:setLuaCallBackFuc(callbacks, callbacks.write)
        note(parent, state, x + 152, y - 44)
        return control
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
    local disabledInput = input("not enabled", 2, 3, "Not now")
    disabledInput.inputMouseEnable = false
    disabledInput.colorStr = faint
    input("grey", 3, 3, "grey"):setGray(true)
end}

gallery.pages[4] = {name = "Bars", title = "Bars and numbers 进度", show = function()
    local parent = card("ProgressBar", -392, 272, 492, 392)
    local function bar(spriteName, x, y, width, value)
        local control = UICreate.createProgressBar(parent, atlas, "bar_back", atlas, spriteName, x + width / 2, y, width, 20)
        control:setBarOffset(4, 4)
        control:setDepth(4)
        control:setValue(value)
        return control
    end
    for i, value in ipairs {0, 8, 64, 100} do
        local control = bar("bar", 24, -40 - i * 36, 320, value)
        write(parent, value .. " %", 364, -40 - i * 36, 16, faint)
        control:setProLightShow(value > 0 and value < 100)
    end
    local health = bar("health", 24, -224, 320, 0)
    health:setMaxValue(5200)
    health:setText "{1} / 5200"
    health:setNumTxtSize(200, 20)
    health.txt.fontSize = 16
    health:setValue(3120)
    health:setProLightShow(false)
    write(parent, "a text", 364, -224, 16, faint)
    local slider = bar("mana", 24, -272, 320, 0)
    slider:createSlider(atlas, "knob")
    slider:setBarBgBoxClliderSize(352, 48, 0)  -- large enough for a thumb
    slider:addSlidingFun(callbacks, callbacks.slide)
    slider:setValue(30)
    write(parent, "drag it", 364, -272, 16, faint)
    local filled = UICreate.createProgressBar(parent, atlas, "bar_back", atlas, "bar_whole", 184, -320, 320, 20, true)
    filled:setBarOffset(4, 4)
    filled:setDepth(4)
    filled:setValue(50)
    filled:setProLightShow(false)
    write(parent, "filled", 364, -320, 16, faint)

    parent = card("NumberImage", 124, 272, 492, 392)
    local function number(text, x, y, align, state)
        local row = UICreate.createNumberImage(parent, "number", "number_0", x, y, 36, 48)
        row:setDepth(4)
        row.align = align
        row.spaceX = 26
        row.num = text
        write(parent, state, 300, y, 16, faint)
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
    local parent = card("Image", -392, 272, 1008, 304)
    local function picture(state, x, y, width, height)
        local image = UICreate.createImage(parent, "/images/landscape.png", x, y, width or 148, height or 84)
        image:setDepth(4)
        note(parent, state, x, y - 58)
        return image
    end
    picture("as it is", 98, -98)
    picture("a part", 258, -98):setUVRect(Vector4(0, 0, 0.5, 0.5))
    local fallback = picture("in its place", 418, -98)
    fallback:setDefUrl("/images/landscape.png", false)
    fallback:setUrl "/images/missing.png"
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

    parent = card("AtlasImage", -392, -48, 1008, 184)
    local function sprite(name, state, x, width, height)
        local image = UICreate.createUIAtlasImage(parent, atlas, name, x, -92, width, height)
        image:setDepth(4)
        note(parent, state, x, -150)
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
    note(parent, "icons, the third is grey", 812, -150)
end}

--- Creates an object that reacts to touches, with a component of this class, for example "Slider".
local function makeTouchable(parent, class, x, y, width, height)
    require "engine.BoxCollider"
    local object = UICreate.createHolon(parent, x, y)
    object:add "BoxCollider".size = Vector3(width, height, 0)
    return object:add(class), object
end

-- Components of the engine's UI toolkit that aren't controls. They are added to objects of their own, and
-- never to a control: the control would keep them when it is returned to its pool and used again.
gallery.pages[6] = {name = "Toolkit", title = "Lists and movement 列表", show = function()
    local parent = card("GridTable, Panel, ScrollBar; a list", -392, 272, 492, 408)
    local view = UICreate.createHolon(parent, 122, -220)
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
    local scroll, object = makeTouchable(parent, "ScrollBar", 238, -220, 32, 320)
    local back = UICreate.createUIAtlasImage(object, atlas, "bar_back", 0, 0, 16, 320)
    back:setDepth(3)
    local bar = UICreate.createUIAtlasImage(object, atlas, "bar", 0, 0, 12, 160)
    bar:setDepth(4)
    scroll.back, scroll.bar, scroll.isUpward, scroll.barSize = back.widget, bar.widget, true, 320 / (12 * 64)
    scroll.onChange = function()
        grid.transform.localPosition = Vector3(-98, 160 + (1 - scroll.value) * (12 * 64 - 320), 0)
    end
    scroll.value = 1

    -- This list has no scroll bar: the player scrolls it with a finger.
    local things = list(parent, 366, -220, 204, 320, 64)
    things.panel.depth = 6001
    function things.build(row) row.name = write(row.place, "", 16, 0, 20) end
    function things.fill(row, name) row.name.text = name end
    function things.onTap(name) showEvent("chosen:", name) end
    local names = {}
    for i = 1, 1000 do names[i] = "东西 " .. i end
    things:show(names)

    parent = card("Toggle, Slider", 124, 272, 492, 192)
    for i, name in ipairs {"Day", "Dusk", "Night"} do
        local toggle, object = makeTouchable(parent, "Toggle", 92 + (i - 1) * 154, -88, 136, 72)
        UICreate.createUIAtlasImage(object, atlas, "tab", 0, 0, 136, 64):setDepth(3)
        local mark = UICreate.createUIAtlasImage(object, atlas, "tab_chosen", 0, 0, 136, 64)
        mark:setDepth(4)
        local caption = note(object, name, 0, 2)
        caption.fontSize, caption.colorStr = 20, letters
        toggle.mark, toggle.group, toggle.isOn = mark.widget, 1, i == 2
        toggle.onChange = function() if toggle.isOn then showEvent("chosen:", name) end end
    end
    local slider, object = makeTouchable(parent, "Slider", 246, -154, 444, 40)
    local back = UICreate.createUIAtlasImage(object, atlas, "bar_back", 0, 0, 444, 20)
    back:setDepth(3)
    local bar = UICreate.createUIAtlasImage(object, atlas, "mana", 0, 0, 444, 16)
    bar:setDepth(4)
    slider.back, slider.bar, slider.steps, slider.value = back.widget, bar.widget, 11, 0.4
    slider.onChange = function() showEvent("value:", slider.value) end

    parent = card("Tweens", 124, 56, 492, 192)
    local function makeMoving(name, state, x)
        local object = UICreate.createHolon(parent, x, -96)
        UICreate.createUIAtlasImage(object, atlas, name, 0, 0, 48, 48):setDepth(4)
        note(parent, state, x, -152)
        return object
    end
    for _, tween in ipairs {
        RotationTween.begin(makeMoving("lantern", "turns", 72), 0.9, Vector3(0, 0, 20)),
        ScaleTween.begin(makeMoving("magic", "grows", 188), 0.7, Vector3(1.3, 1.3, 1)),
        PositionTween.begin(makeMoving("sword", "moves", 304), 0.6, Vector3(324, -86, 0)),
    } do
        tween.style = WidgetTween.Style.pingPong
        tween.ease = 4  -- inOutSine: slow at both ends
    end
end}

gallery.pages[7] = {name = "Video", title = "Video 视频", show = function()
    local parent = card("Video", -392, 272, 1008, 536)
    local video = UICreate.createVideo(parent, "", 356, -240, 664, 347)
    video:setDepth(3)
    local copy = UICreate.createImage(parent, "", 846, -139, 276, 144)
    copy:setDepth(3)
    copy:setEnable(false)  -- hidden until the video has its first picture
    video:setOuterImage(copy)
    note(parent, "the same elsewhere", 846, -228)
    video.url = "/video/LoginBgVideo230113.mp4"
    for i, name in ipairs {"play", "pause", "stop"} do
        local control = UICreate.createButton(parent, name, 92 + (i - 1) * 154, -468, 136, 72)
        control:setDepth(4)
        control:addClickFuntion(callbacks, function()
            showEvent("picture:", tostring(video:frame()), "of", string.format("%.1f s", video.length))
            video[name](video)
        end)
    end
end}

gallery.pages[8] = {name = "Models", title = "Models 模型", show = function()
    local parent = card("UIModelTexture: a finger turns them", -392, 272, 1008, 416)
    local actions = {"stand", "walk", "attack", "skill"}
    for i, name in ipairs {"zs", "fs", "qs", "gugu"} do
        local x = 130 + (i - 1) * 249
        UICreate.createUIAtlasImage(parent, atlas, "card", x, -188, 233, 264):setDepth(2)
        local hero = UIModelTexture(parent)
        hero:init(Vector2(x, -188), Vector2(225, 256), 3, Vector3(0, 200, 0), Vector2(0, 0), 0)
        hero:setCamView(30)
        hero:setCamPos(x, 340, 3200)
        hero.uiEffect:setScale(380, 380, 380)
        hero:setUrl("/models/" .. name, name)
        table.insert(gallery.heroes, hero)
        hero:setRotEnable(true, x, -188, 225, 256, 5)
        local action = 0
        local actionButton = UICreate.createButton(parent, actions[1], x, -364, 168, 72)
        actionButton:setDepth(4)
        actionButton:addClickFuntion(callbacks, function()
            action = (action + 1) % #actions
            actionButton.label = actions[action + 1]
            hero:setAction(action)
        end)
    end

    -- Half of this chart lies outside its panel, which must hide that half.
    parent = card("UIDrawGraph", -392, -160, 320, 168)
    local view = UICreate.createHolon(parent, 140, -100)
    local panel = view:add "Panel"
    panel.depth, panel.clipping = 6001, DrawCall.Clipping.soft
    panel.clipRegion = Vector4(0, 0, 232, 112)
    local list = UICreate.createHolon(view)
    local back = UICreate.createUIAtlasImage(list, atlas, "card", 0, 0, 232, 224)
    back:setDepth(2)
    local chart = UIDrawGraph(list)
    chart:addVector3(0, 0, 0)
    for i = 0, 5 do
        local angle, radius = math.rad(i * 60), 60 + (i * 7 % 5) * 10
        chart:addVector3(math.sin(angle) * radius, math.cos(angle) * radius, 0)
        chart:addTriangles(0, i + 1, (i + 1) % 6 + 1)
    end
    chart:refreshDraw()
    chart:setRenderQueue(back, 1)
    local scroll, object = makeTouchable(parent, "ScrollBar", 284, -100, 40, 112)
    local scrollBack = UICreate.createUIAtlasImage(object, atlas, "bar_back", 0, 0, 16, 112)
    scrollBack:setDepth(3)
    local bar = UICreate.createUIAtlasImage(object, atlas, "bar", 0, 0, 12, 56)
    bar:setDepth(4)
    scroll.back, scroll.bar, scroll.isUpward, scroll.barSize = scrollBack.widget, bar.widget, true, 0.5
    scroll.onChange = function() list.transform.localPosition = Vector3(0, 56 - scroll.value * 112, 0) end
    scroll.value = 0

    parent = card("UIEffect between two", -48, -160, 320, 168)
    local backSprite = UICreate.createUIAtlasImage(parent, atlas, "row", 124, -100, 196, 108)
    backSprite:setDepth(2)
    local frontSprite = UICreate.createUIAtlasImage(parent, atlas, "tab", 236, -122, 136, 64)
    frontSprite:setDepth(7)
    local sparks = UICreate.createUIEffect(parent, "/models/glimmer", "glimmer", 148, -100)
    sparks:setScale(84, 84, 84)
    sparks:SetRenderQueue(backSprite, 1, UIEffect.JustOne)

    parent = card("A flat figure", 296, -160, 320, 168)
    local owl = UICreate.createUIEffect(parent, "/models/owl", "owl", 84, -154)
    owl:setScale(96, 96, 96)
    local waveButton = UICreate.createButton(parent, "wave", 226, -100, 136, 72)
    waveButton:setDepth(4)
    local isWaving = false
    waveButton:addClickFuntion(callbacks, function()
        isWaving = not isWaving
        waveButton.label = isWaving and "rest" or "wave"
        owl:setSinewAnimationName(isWaving and "owl_wave" or "owl_sit")
    end)
    local owlBackground = UICreate.createUIAtlasImage(parent, atlas, "card", 84, -100, 132, 112)
    owlBackground:setDepth(2)
    owl:SetRenderQueue(owlBackground, 1, UIEffect.NormalSort)
    table.insert(gallery.heroes, sparks)
    table.insert(gallery.heroes, owl)
end}

--- Hides all other windows, so that the game world is visible behind the gallery, or shows them again.
local function showWorld(isShown)
    for _, window in ipairs(gallery.hiddenWindows or {}) do
        if engine.Tracked.isAlive(window) then window.shown = true end
    end
    gallery.hiddenWindows = {}
    gallery.background:setEnable(not isShown)
    if not isShown then return end
    gallery.root.parent:children():forEach(function(window)
        if window == gallery.root or not window.shown then return end
        window.shown = false
        table.insert(gallery.hiddenWindows, window)
    end)
end

local construction = 18  -- value of the field "kind", see client/data/AnKind.h

--- Adds the buildings of a scene. In the game, the C++ code does this when the player enters the scene.
local function addBuildings(sceneId)
    for id, row in pairs(structures) do
        if row.sceneId == sceneId and not ThingUtil.instance:getThingById(id, sceneId) then
            local house = StructureData()
            house.objId, house.roleId, house.kind, house.mustShow = id, id, construction, true
            house.px, house.py, house.pz = unpack(row.showPos)
            house.dir, house.nickname, house.isShowName = row.dir, row.name, true
            ThingUtil.instance:addConstruction(sceneId, house)
        end
    end
end

local function openScene(sceneId)
    Scene3DManager.instance:OpenSceneBySceneId(sceneId, gallery, function() addBuildings(sceneId) end, false)
end

--- Shows the scene with this id from "tb_scene", without any windows.
function showPlace(sceneId)
    if not gallery.root then showControls() end
    showWorld(true)
    gallery.root.shown = false
    openScene(tonumber(sceneId))
end

-- This page shows a scene with actors. A tap on an actor selects him.
gallery.pages[9] = {name = "Actors", title = "Actors 角色", hide = actors.close, show = function()
    showWorld(true)
    actors.open()
    look.sprite(gallery.page, "card", -292, 312, 200, 48)
    -- This sprite keeps the atlas of the damage numbers loaded, so that they appear without delay.
    UICreate.createUIAtlasImage(gallery.page, "fightNumAtlas", "plaque", -288, -330, 240, 36)
    showEvent "press somebody"
    local touchArea = UICreate.createUIAtlasImage(gallery.page, "commomAtlas", "ui_black50", 112, 36, 1008, 500)
    touchArea.alpha, touchArea.clickScale, touchArea.clickSound = 0.01, false, ""
    touchArea:addClickFuntion(callbacks, function()
        showEvent("found:", actors.choose(engine.Input.getInstance().pointer) or "nobody")
    end)
    for i, act in ipairs(actors.acts) do
        local control = UICreate.createButton(gallery.page, act[1], -328 + (i - 1) * 126, -268, 120, 72)
        control:setDepth(4)
        control:addClickFuntion(callbacks, function() actors.act(i) end)
    end
    for i, scene in ipairs {{"Town", 10104}, {"Hall", 10108}, {"Arena", 10201}} do
        local control = UICreate.createButton(gallery.page, scene[1], 256 + (i - 1) * 144, 300, 136, 72)
        control:setDepth(4)
        control:addClickFuntion(callbacks, function() openScene(scene[2]) end)
    end
end}

--- Returns the controls of the current page to their pools, and removes everything else on the page.
local function clearPage()
    if gallery.shown and gallery.shown.hide then gallery.shown.hide() end
    for _, hero in ipairs(gallery.heroes) do hero:dispose() end
    gallery.heroes = {}
    if gallery.page then WindowMananger.returnToPool(gallery.page.transform) end
    if gallery.page then gallery.page:destroy() end
    gallery.page = nil
end

local function openPage(page)
    clearPage()
    gallery.shown = page
    showWorld(false)
    gallery.page = UICreate.createHolon(gallery.root)
    gallery.title.text = page.title
    showEvent ""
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
    local background = UICreate.createImage(gallery.root, "/images/landscape.png", 0, 0, 1280, 720)
    gallery.background = background
    background.resetBgSize = true
    background.color = Colour(0.3, 0.32, 0.4, 1)
    background.clickScale = false
    background:addClickFuntion(callbacks, callbacks.nothing)  -- touches must not reach the windows behind it
    background:setDepth(0)
    gallery.title = write(gallery.root, "", -376, 312, 26, gold)
    gallery.latestEvent = write(gallery.root, "", -376, -328, 16, faint)

    local firstPage
    for i, page in ipairs(gallery.pages) do
        page.button = UICreate.createButton(gallery.root, page.name, -512, 308 - (i - 1) * 77, 192, 72)
        page.button:setDepth(3)
        page.button:addClickFuntion(page, openPage)
        if i == 1 or page.name == name then firstPage = page end
    end
    openPage(firstPage)
end
