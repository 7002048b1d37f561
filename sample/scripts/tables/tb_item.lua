-- The icons of items in texts, where they stand as "丨30201丨". Without an icon of its own an item has the sprite that is
-- called by its number.
return {
    [30002] = {atlas = "controls", icon = "magic"},
    [30103] = {atlas = "controls", icon = "moon"},
    [30201] = {atlas = "controls", icon = "lantern"},
}
