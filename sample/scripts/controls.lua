-- The gallery shows all controls of the game in all their states, created by the same calls as the game's
-- windows. When you make a new window, begin here. `./run gallery` opens the gallery. In a recording for
-- `./run --play`, `call showControls Inputs` opens one of its pages.

local look = require "look"
local createList = require "list"
local actors = require "actors"
local structures = require "tables.tb_structure"
local atlas, styles = look.atlas, look.styles
local textColour, faintColour, goldColour, goldButtonTextColour =
    look.textColour, look.faintColour, look.goldColour, look.goldButtonTextColour
local createLabel, hexColour = look.createLabel, look.hexColour

--- `models` are the models on the current page, which must be disposed when it is closed.
local gallery = {pages = {}, models = {}}

--- Writes the latest event at the bottom of the screen.
local function showEvent(...)
    gallery.eventLabel.text = table.concat({...}, " ")
end

--- Writes a note below a control.
local function createNote(parent, text, x, y)
    local label = createLabel(parent, text, x, y, 16, faintColour)
    label.pivot = Widget.Pivot.centre
    label.alignment = 2
    return label
end

--- Creates a panel with a title. Positions on it are relative to its upper left corner, so y is negative.
local function createCard(title, x, y, width, height)
    local parent = UICreate.createHolon(gallery.pageObject, x, y)
    UICreate.createUIAtlasImage(parent, atlas, "panel", width / 2, -height / 2, width, height):setDepth(1)
    createLabel(parent, title, 24, -32, 20, goldColour)
    return parent
end

--- Callbacks of the controls. Each gets this table as its first argument.
local callbacks = {}
function callbacks.onClick(_, object) showEvent("pressed:", object.name) end
function callbacks.onTick(_, isTicked) showEvent("ticked:", tostring(isTicked)) end
function callbacks.onSlide(_, value) showEvent("value:", value) end
function callbacks.onTextChange(_, text) showEvent("written:", text) end
function callbacks.doNothing() end
function callbacks.onLink(_, address) showEvent("link:", address) end

gallery.pages[1] = {name = "Buttons", title = "Buttons 按钮", show = function()
    local parent = createCard("Button", -392, 272, 492, 408)
    local function createButton(text, x, y, state)
        local control = UICreate.createButton(parent, text, x, y, 136, 72)
        control.name = text
        control:setDepth(4)
        control:addClickFuntion(callbacks, callbacks.onClick)
        createNote(parent, state, x, y - 50)
        return control
    end
    createButton("Set out", 92, -96, "free")
    createButton("Rest", 246, -96, "not enabled"):setBtnEnable(false)
    createButton("Again", 400, -96, "counts down"):setDisableTime(30)
    local goldButton = createButton("Fight", 92, -212, "the one to press")
    goldButton:setStyle(styles.gold)
    goldButton.txt.colorStr = goldButtonTextColour
    createButton("Leave", 246, -212, "danger"):setStyle(styles.danger)
    createButton("灰色", 400, -212, "grey"):setGray(true)
    local iconButton = createButton("", 92, -328, "with an icon")
    iconButton.name = "Dice"
    iconButton:setIcon(atlas, "dice", 0, 1, 1)
    local longButton = UICreate.createButton(parent, "Lagerfeuer anzünden 点火", 323, -328, 290, 72)
    longButton:setIcon(atlas, "lantern", -120, 1, 0.8)
    longButton.txt:setLocation(12, 0)
    longButton.fontSize = 20
    longButton:setDepth(4)
    longButton:addClickFuntion(callbacks, callbacks.onClick)
    createNote(parent, "a long caption", 323, -378)

    parent = createCard("CheckBox", 124, 272, 492, 240)
    local function createCheckBox(text, x, y, isTicked)
        local control = UICreate.createCheckBox(parent, text, x, y, 180, 40)
        control.selected = isTicked
        control:setDepth(4)
        control:addBoxChange(callbacks, callbacks.onTick)
        return control
    end
    createCheckBox("Sound", 44, -88, true)
    createCheckBox("Vibration", 44, -140, false)
    createCheckBox("同意用户协议", 44, -192, true)
    createCheckBox("grey", 284, -88, true):setGray(true)
    local disabledBox = createCheckBox("not enabled", 284, -140, false)
    disabledBox:setBoxEnable(false)
    disabledBox.txt.colorStr = faintColour
    createCheckBox("", 284, -192, true)
end}

gallery.pages[2] = {name = "Texts", title = "Texts 文字", show = function()
    local parent = createCard("TextField", -392, 272, 492, 292)
    createLabel(parent, "余烬镇 Emberhill, a title", 24, -76, 26, goldColour)
    createLabel(parent, "What one reads: 人们回家了，英雄出发了。", 24, -116, 20)
    createLabel(parent, "Notes, never smaller than this. 备注", 24, -150, 16, faintColour)
    createLabel(parent, "Alma lights [FFB547]the last lantern[-] [b]on[/b] the hill.", 24, -188, 20)
    local textWithLinks = "See [6FB7FF][url=town]the town[/url][-] or [6FB7FF][url=hero]a hero[/url][-]."
    local linkLabel = createLabel(parent, textWithLinks, 24, -224, 20)
    linkLabel:addUrlClickFuntion(callbacks, callbacks.onLink)
    for fontType = 0, 3 do
        createLabel(parent, "Font " .. fontType .. " 字", 24 + fontType * 112, -260, 20).fontType = fontType
    end

    parent = createCard("Effects", 124, 272, 492, 292)
    for effectStyle, name in ipairs {"Shadow 阴影", "Outline 描边", "Full outline 粗描边"} do
        local label = createLabel(parent, name, 24, -40 - effectStyle * 44, 26)
        label.effectStyle = effectStyle
        label:setEffectDistance(effectStyle == 1 and 2 or 1, effectStyle == 1 and 2 or 1)
        label.effectColorStr = hexColour(effectStyle == 1 and "0E1424" or "C9432A")
    end
    local gradientLabel = createLabel(parent, "Gradient 渐变", 24, -222, 32)
    gradientLabel.applyGradient = 1
    gradientLabel.gradientTop, gradientLabel.gradientBottom = hexColour "FFE3A8", hexColour "F0603C"
    createLabel(parent, "grey", 280, -84, 20):setGray(true)
    local wideLabel = createLabel(parent, "wide 字距", 280, -128, 20)
    wideLabel.spacingX = 4

    parent = createCard("In a box", -392, -36, 1008, 196)
    local longText = "A text that is longer than the room that it has, whatever it says. 这段文字比它的位置长，无论它说什么。"
    local shortText = "Some words in two lines 两行文字"
    for i, example in ipairs {
        {note = "shrinks", overflow = Label.Overflow.shrink},
        {note = "is cut", overflow = Label.Overflow.clamp},
        {note = "as high as its text", overflow = Label.Overflow.resizeHeight, alignment = 1, text = shortText},
        {note = "centred", overflow = Label.Overflow.clamp, alignment = 2, text = shortText},
        {note = "to the right", overflow = Label.Overflow.clamp, alignment = 3, text = shortText}
    } do
        local x = 24 + (i - 1) * 194
        UICreate.createUIAtlasImage(parent, atlas, "input", x + 92, -100, 184, 84):setDepth(3)
        local label = UICreate.createLabel(parent, example.text or longText, x + 10, -64, 164, 72, 16)
        label.pivot = Widget.Pivot.upperLeft
        label.overflowMethod = example.overflow
        label.alignment = example.alignment or 1
        label.colorStr = textColour
        label:setDepth(6)
        createNote(parent, example.note, x + 92, -164)
    end
end}

gallery.pages[3] = {name = "Inputs", title = "Inputs 输入", show = function()
    local parent = createCard("TextInput", -392, 272, 1008, 380)
    local function createInput(state, column, row, text, hint)
        local x, y = 24 + (column - 1) * 328, -84 - (row - 1) * 104
        local frame = UICreate.createUIAtlasImage(parent, atlas, "input", x + 152, y, 304, 56)
        frame:setDepth(3)
        local control = UICreate.createInput(parent, "", x + 16, y, 272, 40, 20)
        control.defaultText = hint or ""
        control.text = text or ""
        control:setDepth(4)
        control:setLuaCallBackFuc(callbacks, callbacks.onTextChange)
        createNote(parent, state, x + 152, y - 44)
        return control
    end
    createInput("empty, with a hint", 1, 1, "", "Your name 名字")
    createInput("written", 2, 1, "Alma 阿尔玛")
    gallery.focusedInput = createInput("being written", 3, 1, "Emberhill")
    gallery.focusedInput:onUpdateLabel()
    createInput("no more than 12 bytes", 1, 2, "", "12"):setByteLenLimit(12)
    createInput("digits only", 2, 2, "", "0"):setOnlyInputUint(true)
    createInput("longer than its room", 3, 2, "The lantern on the hill is lit every evening 每天晚上")
    local goldInput = createInput("in a colour", 1, 3, "余烬镇")
    goldInput.colorStr = goldColour
    local disabledInput = createInput("not enabled", 2, 3, "Not now")
    disabledInput.inputMouseEnable = false
    disabledInput.colorStr = faintColour
    createInput("grey", 3, 3, "grey"):setGray(true)
end}

gallery.pages[4] = {name = "Bars", title = "Bars and numbers 进度", show = function()
    local parent = createCard("ProgressBar", -392, 272, 492, 392)
    local function createBar(spriteName, x, y, width, value)
        local control = UICreate.createProgressBar(
            parent, atlas, "bar_back", atlas, spriteName, x + width / 2, y, width, 20)
        control:setBarOffset(4, 4)
        control:setDepth(4)
        control:setValue(value)
        return control
    end
    for i, value in ipairs {0, 8, 64, 100} do
        local bar = createBar("bar", 24, -40 - i * 36, 320, value)
        createLabel(parent, value .. " %", 364, -40 - i * 36, 16, faintColour)
        bar:setProLightShow(value > 0 and value < 100)
    end
    local healthBar = createBar("health", 24, -224, 320, 0)
    healthBar:setMaxValue(5200)
    healthBar:setText "{1} / 5200"
    healthBar:setNumTxtSize(200, 20)
    healthBar.txt.fontSize = 16
    healthBar:setValue(3120)
    healthBar:setProLightShow(false)
    createLabel(parent, "a text", 364, -224, 16, faintColour)
    local slider = createBar("mana", 24, -272, 320, 0)
    slider:createSlider(atlas, "knob")
    slider:setBarBgBoxClliderSize(352, 48, 0)  -- large enough for a thumb
    slider:addSlidingFun(callbacks, callbacks.onSlide)
    slider:setValue(30)
    createLabel(parent, "drag it", 364, -272, 16, faintColour)
    local filledBar = UICreate.createProgressBar(
        parent, atlas, "bar_back", atlas, "bar_whole", 184, -320, 320, 20, true)
    filledBar:setBarOffset(4, 4)
    filledBar:setDepth(4)
    filledBar:setValue(50)
    filledBar:setProLightShow(false)
    createLabel(parent, "filled", 364, -320, 16, faintColour)

    parent = createCard("NumberImage", 124, 272, 492, 392)
    local function createNumber(text, x, y, align, state)
        local numberImage = UICreate.createNumberImage(parent, "number", "number_0", x, y, 36, 48)
        numberImage:setDepth(4)
        numberImage.align = align
        numberImage.spaceX = 26
        numberImage.num = text
        createLabel(parent, state, 300, y, 16, faintColour)
        return numberImage
    end
    createNumber("12:45", 48, -88, 1, "from the left")
    createNumber("+360", 140, -148, 2, "about the middle")
    createNumber("7/10", 230, -208, 3, "to the right")
    local threeDigits = createNumber("7", 48, -268, 1, "three digits at least")
    threeDigits.minFix = 3
    threeDigits.num = "7"
    createNumber("50%", 48, -328, 1, "grey"):setGray(true)
end}

gallery.pages[5] = {name = "Pictures", title = "Pictures 图片", show = function()
    local parent = createCard("Image", -392, 272, 1008, 304)
    local function createPicture(state, x, y, width, height)
        local image = UICreate.createImage(parent, "/images/landscape.png", x, y, width or 148, height or 84)
        image:setDepth(4)
        createNote(parent, state, x, y - 58)
        return image
    end
    createPicture("as it is", 98, -98)
    createPicture("a part", 258, -98):setUVRect(Vector4(0, 0, 0.5, 0.5))
    local missingPicture = createPicture("in its place", 418, -98)
    missingPicture:setDefUrl("/images/landscape.png", false)  -- shown in place of a missing picture
    missingPicture:setUrl "/images/missing.png"
    createPicture("grey", 578, -98):setGray(true)
    createPicture("faint", 738, -98).alpha = 0.4
    local blurredPicture = createPicture("blurred", 898, -98)
    blurredPicture.needBlur = true
    blurredPicture:updateBlur()
    local portrait = createPicture("a portrait", 98, -216, 84, 84)
    portrait:setUVRect(Vector4(0.4, 0, 1, 0.5625))
    portrait:setRoundSize(0, 0.68, 0.5, 0.5)
    createPicture("round corners", 258, -216):setRoundSize(1, 0.5, 0.5, 0.2)
    local filledPicture = createPicture("filled", 418, -216)
    filledPicture.imgTypeNum = 3  -- PictureWidget.DrawType.filled
    filledPicture.fillDirection = PictureWidget.FillDirection.round360
    filledPicture.fillAmount = 0.7
    createPicture("mirrored", 578, -216):setScale(-1, 1, 1)
    createPicture("turned", 738, -216, 110, 62):setRot(0, 0, 0.087, 0.996)

    parent = createCard("AtlasImage", -392, -48, 1008, 184)
    local function createSprite(spriteName, state, x, width, height)
        local sprite = UICreate.createUIAtlasImage(parent, atlas, spriteName, x, -92, width, height)
        sprite:setDepth(4)
        createNote(parent, state, x, -150)
        return sprite
    end
    createSprite("lantern", "its own size", 84, 0, 0)
    createSprite("gold", "border kept", 226, 148, 64)
    createSprite("gold", "stretched", 386, 148, 64).type = PictureWidget.DrawType.simple
    local filledSprite = createSprite("gold", "filled", 546, 148, 64)
    filledSprite.type = PictureWidget.DrawType.filled
    filledSprite.fillAmount = 0.6
    for i, iconName in ipairs {"sword", "magic", "moon", "news", "person"} do
        local icon = createSprite(iconName, "", 620 + i * 64, 0, 0)
        if i == 3 then icon:setGray(true) end
    end
    createNote(parent, "icons, the third is grey", 812, -150)
end}

--- Creates an object that reacts to touches, with a component of this class, for example "Slider". Returns the
--- component and the object.
local function makeTouchable(parent, className, x, y, width, height)
    require "engine.BoxCollider"
    local object = UICreate.createHolon(parent, x, y)
    object:add "BoxCollider".size = Vector3(width, height, 0)
    return object:add(className), object
end

-- Components of the engine's UI toolkit that aren't controls. They are added to objects of their own, and
-- never to a control: the control would keep them when it is returned to its pool and used again.
gallery.pages[6] = {name = "Toolkit", title = "Lists and movement 列表", show = function()
    local parent = createCard("GridTable, Panel, ScrollBar; a list", -392, 272, 492, 408)
    local view = UICreate.createHolon(parent, 122, -220)
    local panel = view:add "Panel"
    panel.depth, panel.clipping = 6001, DrawCall.Clipping.soft
    panel.clipRegion = Vector4(0, 0, 196, 320)
    local gridObject = UICreate.createHolon(view, -98, 160)
    local grid = gridObject:add "GridTable"
    grid.columns, grid.padding = 1, Vector2(0, 4)
    for i = 1, 12 do
        local row = UICreate.createHolon(gridObject)
        UICreate.createUIAtlasImage(row, atlas, "row", 0, 0, 196, 56):setDepth(1)
        UICreate.createUIAtlasImage(row, atlas, i % 2 == 0 and "sword" or "magic", -70, 0, 0, 0):setDepth(2)
        local nameLabel = UICreate.createLabel(row, "英雄 " .. i, -44, 0, 130, 30, 20)
        nameLabel.colorStr = textColour
        nameLabel:setDepth(2)
    end
    local scrollBar, scrollBarObject = makeTouchable(parent, "ScrollBar", 238, -220, 32, 320)
    local backSprite = UICreate.createUIAtlasImage(scrollBarObject, atlas, "bar_back", 0, 0, 16, 320)
    backSprite:setDepth(3)
    local barSprite = UICreate.createUIAtlasImage(scrollBarObject, atlas, "bar", 0, 0, 12, 160)
    barSprite:setDepth(4)
    -- The visible part of the list is 320 high, and its 12 rows need 64 each.
    scrollBar.back, scrollBar.bar, scrollBar.isUpward, scrollBar.barSize =
        backSprite.widget, barSprite.widget, true, 320 / (12 * 64)
    scrollBar.onChange = function()
        gridObject.transform.localPosition = Vector3(-98, 160 + (1 - scrollBar.value) * (12 * 64 - 320), 0)
    end
    scrollBar.value = 1

    -- This list has no scroll bar: the player scrolls it with a finger.
    local nameList = createList(parent, 366, -220, 204, 320, 64)
    nameList.panel.depth = 6001
    function nameList.buildRow(row) row.nameLabel = createLabel(row.container, "", 16, 0, 20) end
    function nameList.fillRow(row, name) row.nameLabel.text = name end
    function nameList.onTap(name) showEvent("chosen:", name) end
    local names = {}
    for i = 1, 1000 do names[i] = "东西 " .. i end
    nameList:show(names)

    parent = createCard("Toggle, Slider", 124, 272, 492, 192)
    for i, name in ipairs {"Day", "Dusk", "Night"} do
        local toggle, toggleObject = makeTouchable(parent, "Toggle", 92 + (i - 1) * 154, -88, 136, 72)
        UICreate.createUIAtlasImage(toggleObject, atlas, "tab", 0, 0, 136, 64):setDepth(3)
        local markSprite = UICreate.createUIAtlasImage(toggleObject, atlas, "tab_chosen", 0, 0, 136, 64)
        markSprite:setDepth(4)
        local caption = createNote(toggleObject, name, 0, 2)
        caption.fontSize, caption.colorStr = 20, textColour
        toggle.mark, toggle.group, toggle.isOn = markSprite.widget, 1, i == 2
        toggle.onChange = function() if toggle.isOn then showEvent("chosen:", name) end end
    end
    local slider, sliderObject = makeTouchable(parent, "Slider", 246, -154, 444, 40)
    local sliderBackSprite = UICreate.createUIAtlasImage(sliderObject, atlas, "bar_back", 0, 0, 444, 20)
    sliderBackSprite:setDepth(3)
    local sliderBarSprite = UICreate.createUIAtlasImage(sliderObject, atlas, "mana", 0, 0, 444, 16)
    sliderBarSprite:setDepth(4)
    slider.back, slider.bar, slider.steps, slider.value = sliderBackSprite.widget, sliderBarSprite.widget, 11, 0.4
    slider.onChange = function() showEvent("value:", slider.value) end

    parent = createCard("Tweens", 124, 56, 492, 192)
    local function makeMovingIcon(iconName, state, x)
        local object = UICreate.createHolon(parent, x, -96)
        UICreate.createUIAtlasImage(object, atlas, iconName, 0, 0, 48, 48):setDepth(4)
        createNote(parent, state, x, -152)
        return object
    end
    for _, tween in ipairs {
        RotationTween.begin(makeMovingIcon("lantern", "turns", 72), 0.9, Vector3(0, 0, 20)),
        ScaleTween.begin(makeMovingIcon("magic", "grows", 188), 0.7, Vector3(1.3, 1.3, 1)),
        PositionTween.begin(makeMovingIcon("sword", "moves", 304), 0.6, Vector3(324, -86, 0)),
    } do
        tween.style = WidgetTween.Style.pingPong
        tween.ease = 4  -- inOutSine: slow at both ends
    end
end}

gallery.pages[7] = {name = "Video", title = "Video 视频", show = function()
    local parent = createCard("Video", -392, 272, 1008, 536)
    local video = UICreate.createVideo(parent, "", 356, -240, 664, 347)
    video:setDepth(3)
    local copyImage = UICreate.createImage(parent, "", 846, -139, 276, 144)
    copyImage:setDepth(3)
    copyImage:setEnable(false)  -- hidden until the video has its first picture
    video:setOuterImage(copyImage)
    createNote(parent, "the same elsewhere", 846, -228)
    video.url = "/video/LoginBgVideo230113.mp4"
    for i, methodName in ipairs {"play", "pause", "stop"} do
        local control = UICreate.createButton(parent, methodName, 92 + (i - 1) * 154, -468, 136, 72)
        control:setDepth(4)
        control:addClickFuntion(callbacks, function()
            showEvent("picture:", tostring(video:frame()), "of", string.format("%.1f s", video.length))
            video[methodName](video)
        end)
    end
end}

gallery.pages[8] = {name = "Models", title = "Models 模型", show = function()
    local parent = createCard("UIModelTexture: a finger turns them", -392, 272, 1008, 416)
    local actionNames = {"stand", "walk", "attack", "skill"}  -- the actions 0 to 3
    for i, modelName in ipairs {"zs", "fs", "qs", "gugu"} do
        local x = 130 + (i - 1) * 249
        UICreate.createUIAtlasImage(parent, atlas, "card", x, -188, 233, 264):setDepth(2)
        local model = UIModelTexture(parent)
        model:init(Vector2(x, -188), Vector2(225, 256), 3, Vector3(0, 200, 0), Vector2(0, 0), 0)
        model:setCamView(30)
        model:setCamPos(x, 340, 3200)
        model.uiEffect:setScale(380, 380, 380)
        model:setUrl("/models/" .. modelName, modelName)
        table.insert(gallery.models, model)
        model:setRotEnable(true, x, -188, 225, 256, 5)
        local action = 0
        local actionButton = UICreate.createButton(parent, actionNames[1], x, -364, 168, 72)
        actionButton:setDepth(4)
        actionButton:addClickFuntion(callbacks, function()
            action = (action + 1) % #actionNames
            actionButton.label = actionNames[action + 1]
            model:setAction(action)
        end)
    end

    -- Half of this chart lies outside its panel, which must hide that half.
    parent = createCard("UIDrawGraph", -392, -160, 320, 168)
    local view = UICreate.createHolon(parent, 140, -100)
    local panel = view:add "Panel"
    panel.depth, panel.clipping = 6001, DrawCall.Clipping.soft
    panel.clipRegion = Vector4(0, 0, 232, 112)
    local scrolledObject = UICreate.createHolon(view)
    local chartBackground = UICreate.createUIAtlasImage(scrolledObject, atlas, "card", 0, 0, 232, 224)
    chartBackground:setDepth(2)
    local chart = UIDrawGraph(scrolledObject)
    chart:addVector3(0, 0, 0)
    for i = 0, 5 do
        local angle, radius = math.rad(i * 60), 60 + (i * 7 % 5) * 10
        chart:addVector3(math.sin(angle) * radius, math.cos(angle) * radius, 0)
        chart:addTriangles(0, i + 1, (i + 1) % 6 + 1)
    end
    chart:refreshDraw()
    chart:setRenderQueue(chartBackground, 1)
    local scrollBar, scrollBarObject = makeTouchable(parent, "ScrollBar", 284, -100, 40, 112)
    local backSprite = UICreate.createUIAtlasImage(scrollBarObject, atlas, "bar_back", 0, 0, 16, 112)
    backSprite:setDepth(3)
    local barSprite = UICreate.createUIAtlasImage(scrollBarObject, atlas, "bar", 0, 0, 12, 56)
    barSprite:setDepth(4)
    scrollBar.back, scrollBar.bar, scrollBar.isUpward, scrollBar.barSize =
        backSprite.widget, barSprite.widget, true, 0.5
    scrollBar.onChange = function()
        scrolledObject.transform.localPosition = Vector3(0, 56 - scrollBar.value * 112, 0)
    end
    scrollBar.value = 0

    parent = createCard("UIEffect between two", -48, -160, 320, 168)
    local spriteBehind = UICreate.createUIAtlasImage(parent, atlas, "row", 124, -100, 196, 108)
    spriteBehind:setDepth(2)
    local spriteInFront = UICreate.createUIAtlasImage(parent, atlas, "tab", 236, -122, 136, 64)
    spriteInFront:setDepth(7)
    local sparks = UICreate.createUIEffect(parent, "/models/glimmer", "glimmer", 148, -100)
    sparks:setScale(84, 84, 84)
    sparks:SetRenderQueue(spriteBehind, 1, UIEffect.JustOne)

    parent = createCard("A flat figure", 296, -160, 320, 168)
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
    table.insert(gallery.models, sparks)
    table.insert(gallery.models, owl)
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

local buildingKind = 18  -- value of the field "kind", see client/data/AnKind.h

--- Adds the buildings of a scene. In the game, the C++ code does this when the player enters the scene.
local function addBuildings(sceneId)
    for id, row in pairs(structures) do
        if row.sceneId == sceneId and not ThingUtil.instance:getThingById(id, sceneId) then
            local record = StructureData()
            record.objId, record.roleId, record.kind, record.mustShow = id, id, buildingKind, true
            record.px, record.py, record.pz = unpack(row.showPos)
            record.dir, record.nickname, record.isShowName = row.dir, row.name, true
            ThingUtil.instance:addConstruction(sceneId, record)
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
    look.createSprite(gallery.pageObject, "card", -292, 312, 200, 48)
    -- This sprite keeps the atlas of the damage numbers loaded, so that they appear without delay.
    UICreate.createUIAtlasImage(gallery.pageObject, "fightNumAtlas", "plaque", -288, -330, 240, 36)
    showEvent "press somebody"
    local touchArea = UICreate.createUIAtlasImage(gallery.pageObject, "commomAtlas", "ui_black50", 112, 36, 1008, 500)
    touchArea.alpha, touchArea.clickScale, touchArea.clickSound = 0.01, false, ""
    touchArea:addClickFuntion(callbacks, function()
        showEvent("found:", actors.selectAt(engine.Input.getInstance().pointer) or "nobody")
    end)
    for i, button in ipairs(actors.buttons) do
        local control = UICreate.createButton(gallery.pageObject, button.name, -328 + (i - 1) * 126, -268, 120, 72)
        control:setDepth(4)
        control:addClickFuntion(callbacks, function() actors.pressButton(i) end)
    end
    for i, scene in ipairs {{name = "Town", id = 10104}, {name = "Hall", id = 10108}, {name = "Arena", id = 10201}} do
        local control = UICreate.createButton(gallery.pageObject, scene.name, 256 + (i - 1) * 144, 300, 136, 72)
        control:setDepth(4)
        control:addClickFuntion(callbacks, function() openScene(scene.id) end)
    end
end}

--- Returns the controls of the current page to their pools, and removes everything else on the page.
local function clearPage()
    if gallery.currentPage and gallery.currentPage.hide then gallery.currentPage.hide() end
    for _, model in ipairs(gallery.models) do model:dispose() end
    gallery.models = {}
    if gallery.pageObject then WindowMananger.returnToPool(gallery.pageObject.transform) end
    if gallery.pageObject then gallery.pageObject:destroy() end
    gallery.pageObject = nil
end

local function openPage(page)
    clearPage()
    gallery.currentPage = page
    showWorld(false)
    gallery.pageObject = UICreate.createHolon(gallery.root)
    gallery.titleLabel.text = page.title
    showEvent ""
    for _, otherPage in ipairs(gallery.pages) do
        otherPage.button:setStyle(otherPage == page and styles.chosen or styles.tab)
    end
    page.show()
end

--- Opens the gallery with this page, or with the first page if there is none with this name.
function showControls(pageName)
    if gallery.root then gallery.root:destroy() end
    gallery.pageObject = nil
    gallery.root = UICreate.createHolon(engine.SceneObject.find "uiContainer")
    gallery.root:add "Panel".depth = 6000
    local background = UICreate.createImage(gallery.root, "/images/landscape.png", 0, 0, 1280, 720)
    gallery.background = background
    background.resetBgSize = true
    background.color = Colour(0.3, 0.32, 0.4, 1)
    background.clickScale = false
    background:addClickFuntion(callbacks, callbacks.doNothing)  -- touches must not reach the windows behind it
    background:setDepth(0)
    gallery.titleLabel = createLabel(gallery.root, "", -376, 312, 26, goldColour)
    gallery.eventLabel = createLabel(gallery.root, "", -376, -328, 16, faintColour)

    local firstPage
    for i, page in ipairs(gallery.pages) do
        page.button = UICreate.createButton(gallery.root, page.name, -512, 308 - (i - 1) * 77, 192, 72)
        page.button:setDepth(3)
        page.button:addClickFuntion(page, openPage)
        if i == 1 or page.name == pageName then firstPage = page end
    end
    openPage(firstPage)
end
