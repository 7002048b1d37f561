-- All controls on one page, in the states that a player meets. Whoever makes a screen begins here: `call showControls`
-- in a recording shows it.

local atlas = "commonAtlas3"
local letters, faint, golden = "4293455351", "4287931334", "4294948167"

local page = {}

--- Places count from the middle of the screen.
local function note(text, x, y)
    local label = UICreate.createLabel(page.root, text, x, y, 300, 24, 16)
    label.colorStr = faint
    label:setDepth(5)
    return label
end

local function buttons()
    note("Button", -560, 280)
    page.button = UICreate.createButton(page.root, "Set out", -470, 230, 180, 56)
    page.button:setDepth(5)
    local rest = UICreate.createButton(page.root, "Rest", -270, 230, 180, 56)
    rest:setDepth(5)
    rest:setBtnEnable(false)
    local count = UICreate.createButton(page.root, "Again", -70, 230, 180, 56)
    count:setDepth(5)
    count:setDisableTime(30)
end

local function boxes()
    note("CheckBox", -560, 160)
    for i, text in ipairs {"Sound", "Vibration", "同意用户协议"} do
        local box = UICreate.createCheckBox(page.root, text, -540 + (i - 1) * 200, 120, 150, 32)
        box:setDepth(5)
        box.selected = i ~= 2
        page["box" .. i] = box
    end
end

local function bars()
    note("ProgressBar", -560, 60)
    local bar = UICreate.createProgressBar(page.root, atlas, "ui_common_black80", atlas, "ui_common_huanganniu",
                                           -410, 20, 300, 20)
    bar:setDepth(5)
    bar:setText "{1} / 100"
    bar:setValue(64)
    local slider = UICreate.createProgressBar(page.root, atlas, "ui_common_black80", atlas, "ui_common_huanganniu",
                                              -70, 20, 300, 20)
    slider:setDepth(5)
    slider:createSlider(atlas, "ui_common_xiaogou2")
    slider:setText "{1}"
    slider:setValue(30)
    page.slider = slider
end

local function texts()
    note("TextField", -560, -40)
    local text = UICreate.createLabel(page.root, "Alma lights [FFB547]the last lantern[-] on the hill.", -560, -80, 420, 30, 20)
    text.colorStr = letters
    text:setDepth(5)
    local title = UICreate.createLabel(page.root, "余烬镇 Emberhill", -560, -130, 420, 40, 26)
    title.colorStr = golden
    title.effectStyle = 2
    title:setEffectDistance(1, 1)
    title:setDepth(5)
end

local function inputs()
    note("TextInput", 100, 280)
    local function input(hint, x, y)
        local frame = UICreate.createUIAtlasImage(page.root, atlas, "ui_common_xiaogou2", x + 120, y, 240, 44)
        frame:setDepth(4)
        local line = UICreate.createInput(page.root, "", x + 12, y, 216, 30, 20)
        line.defaultText = hint
        line:setDepth(5)
        return line
    end
    page.input = input("Your name 名字", 100, 230)
    page.input:setByteLenLimit(12)
    page.number = input("Digits only", 356, 230)
    page.number:setOnlyInputUint(true)
    local written = input("", 100, 176)
    written.text = "余烬镇 Emberhill"
    written.colorStr = golden
    local off = input("", 356, 176)
    off.text = "Not now"
    off.inputMouseEnable = false
    off:setGray(true)
end

local function numbers()
    note("NumberImage", 100, 120)
    local function number(text, x, align)
        local row = UICreate.createNumberImage(page.root, "number", "number_0", x, 80, 36, 72)
        row:setDepth(5)
        row.align = align
        row.spaceX = 24
        row.num = text
        return row
    end
    number("12:45", 112, 1)
    number("+360", 350, 2)
    number("7", 560, 3):setGray(true)
end

local function pictures()
    note("Image", 100, 20)
    local function picture(x, y, w)
        local image = UICreate.createImage(page.root, "/images/landscape.png", x, y, w, 100)
        image:setDepth(5)
        return image
    end
    picture(180, -60, 160)
    picture(360, -60, 160):setUVRect(Vector4(0, 0, 0.5, 0.5))
    local spare = picture(540, -60, 160)
    spare:setDefUrl("/images/landscape.png", false)
    spare:setUrl "/images/missing.png"
    spare:setGray(true)
    picture(150, -180, 100):setRoundSize(0, 0.5, 0.5, 0.5)
    picture(300, -180, 160):setRoundSize(1, 0.5, 0.5, 0.2)
    local blurred = picture(480, -180, 160)
    blurred.needBlur = true
    blurred:updateBlur()
end

function showControls()
    if page.root then page.root:destroy() end
    page.root = UICreate.createHolon(engine.SceneObject.find "uiContainer")
    page.root:add("Panel").depth = 6000
    local town = UICreate.createImage(page.root, "/images/landscape.png", 0, 0, 1280, 720)
    town.resetBgSize = true
    town.color = Colour(0.3, 0.32, 0.4, 1)
    town:setDepth(0)
    buttons()
    boxes()
    bars()
    texts()
    inputs()
    numbers()
    pictures()
end
