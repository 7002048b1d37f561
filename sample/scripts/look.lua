-- The common look of the game's windows: colours, styles of buttons, and functions that create controls.
-- Lengths are in pixels of a screen of 1280 x 720. Positions are relative to the parent, with y upward.

local look = {atlas = "controls"}

--- Converts a colour like "FFB547" to the text that the controls need: 0xAARRGGBB as a decimal number.
function look.colour(hex)
    return ("%d"):format(0xFF000000 + tonumber(hex, 16))
end
look.letters, look.faint, look.gold, look.onGold =
    look.colour "E8EDF7", look.colour "94A3C6", look.colour "FFB547", look.colour "3B2206"

--- The styles of buttons. Each screen has only one golden button, for its most important action.
look.styles = {gold = 11, danger = 12, tab = 13, chosen = 14}
function look.start()
    for name, spriteNames in pairs {
        gold = {"gold", "gold_pressed"},
        danger = {"danger", "danger_pressed"},
        tab = {"tab", "tab_chosen"},
        chosen = {"tab_chosen", "tab_chosen"}
    } do
        UICreate.addStyle(look.styles[name], unpack(spriteNames))
        UICreate.setStyleUIAtlas(look.styles[name], look.atlas)
    end
    -- Windows and toasts need these atlases without delay. A hidden sprite of each atlas keeps it in memory
    -- when a scene is closed.
    local hiddenObject = UICreate.createHolon(ContainerUtil.getConainer "uiContainer")
    hiddenObject.shown = false
    for atlas, sprite in pairs {
        [look.atlas] = "line", commonAtlas = "ui_common_black80", commonAtlas3 = "ui_common_xiaogou2",
        commonAtlas5 = "ui_common_tccyan", commomAtlas = "ui_black10"
    } do
        UICreate.createUIAtlasImage(hiddenObject, atlas, sprite, 0, 0, 8, 8)
    end
    for _, name in ipairs {"ui_common_tsecjt01", "maskImgBg"} do  -- the backgrounds of message boxes
        UICreate.createImage(hiddenObject, "/images/common/" .. name .. ".png", 0, 0, 8, 8)
    end
end

--- Creates a line of text that begins at (x, y).
function look.write(parent, text, x, y, size, colourText)
    local label = UICreate.createLabel(parent, text, x, y, 440, size + 8, size)
    label.colorStr = colourText or look.letters
    label:setDepth(6)
    return label
end

--- Uses a smaller font if the text is wider than `width`.
function look.fit(label, width)
    label.overflowMethod = Label.Overflow.shrink
    label:SetDimensions(width, label.fontSize + 8)
    return label
end

--- Creates the title of a window, centred at (x, y).
function look.title(parent, text, x, y, colourText)
    local label = look.write(parent, text, x, y, 26, colourText or look.gold)
    label.pivot = Widget.Pivot.centre
    label.alignment = 2
    return label
end

--- Creates a sprite from the atlas "controls", centred at (x, y).
function look.sprite(parent, name, x, y, width, height, depth)
    local sprite = UICreate.createUIAtlasImage(parent, look.atlas, name, x, y, width, height)
    sprite:setDepth(depth or 1)
    return sprite
end

function look.button(parent, text, x, y, width, style)
    local button = UICreate.createButton(parent, text, x, y, width, 72)
    button:setDepth(4)
    if style then button:setStyle(look.styles[style]) end
    if style == "gold" then button.txt.colorStr = look.onGold end
    return button
end

return look
