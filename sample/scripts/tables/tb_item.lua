-- The icons of items in texts. A text names an item by its number, like "丨30201丨". An item without a row has
-- the sprite whose name is that number.
return {
    [30002] = {atlas = "controls", icon = "magic"},
    [30103] = {atlas = "controls", icon = "moon"},
    [30201] = {atlas = "controls", icon = "lantern"},
}
