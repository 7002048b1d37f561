-- The common look of the game's windows: colours, styles of buttons, and functions that create controls.
-- Lengths are in pixels of a screen of 1280 x 720. Positions are relative to the parent, with y upward. The
-- parent is an empty object from UICreate.createHolon(). Controls with a higher depth cover those with a lower one.

local look = {atlas = "controls"}

--- Converts a colour like "FFB547" to the text that the controls need: 0xAARRGGBB as a decimal number.
function look.hexColour(hex)
    return ("%d"):format(0xFF000000 + tonumber(hex, 16))
end
look.textColour, look.faintColour, look.goldColour, look.goldButtonTextColour =
    look.hexColour "E8EDF7", look.hexColour "94A3C6", look.hexColour "FFB547", look.hexColour "3B2206"

--- The styles of buttons. Each screen has only one golden button, for its most important action. The numbers
--- only have to differ from those of the client's own styles, 1 and 2.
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
    local hiddenParent = UICreate.createHolon(ContainerUtil.getConainer "uiContainer")
    hiddenParent.shown = false
    for atlas, spriteName in pairs {
        [look.atlas] = "line", commonAtlas = "ui_common_black80", commonAtlas3 = "ui_common_xiaogou2",
        commonAtlas5 = "ui_common_tccyan", commomAtlas = "ui_black10"
    } do
        UICreate.createUIAtlasImage(hiddenParent, atlas, spriteName, 0, 0, 8, 8)
    end
    for _, pictureName in ipairs {"ui_common_tsecjt01", "maskImgBg"} do  -- the backgrounds of message boxes
        UICreate.createImage(hiddenParent, "/images/common/" .. pictureName .. ".png", 0, 0, 8, 8)
    end
end

--- Creates a line of text that begins at (x, y).
function look.createLabel(parent, text, x, y, fontSize, textColour)
    local label = UICreate.createLabel(parent, text, x, y, 440, fontSize + 8, fontSize)
    label.colorStr = textColour or look.textColour
    label:setDepth(6)
    return label
end

--- Uses a smaller font if the text is wider than `maxWidth`.
function look.shrinkToWidth(label, maxWidth)
    label.overflowMethod = Label.Overflow.shrink
    label:SetDimensions(maxWidth, label.fontSize + 8)
    return label
end

--- Creates the title of a window, centred at (x, y).
function look.createTitle(parent, text, x, y, textColour)
    local label = look.createLabel(parent, text, x, y, 26, textColour or look.goldColour)
    label.pivot = Widget.Pivot.centre
    label.alignment = 2  -- centred
    return label
end

--- Creates a sprite from the atlas "controls", centred at (x, y). With 0 as width and height, it has its own size.
function look.createSprite(parent, spriteName, x, y, width, height, depth)
    local sprite = UICreate.createUIAtlasImage(parent, look.atlas, spriteName, x, y, width, height)
    sprite:setDepth(depth or 1)
    return sprite
end

--- Creates a button, centred at (x, y). `styleName` is a key of `look.styles`, or nil for an ordinary button.
function look.createButton(parent, text, x, y, width, styleName)
    local button = UICreate.createButton(parent, text, x, y, width, 72)
    button:setDepth(4)
    if styleName then button:setStyle(look.styles[styleName]) end
    if styleName == "gold" then button.txt.colorStr = look.goldButtonTextColour end
    return button
end

return look
