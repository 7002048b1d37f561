-- Buffs: states of a fighter that last for some time, good or bad. The buff with the lowest `sort` is shown
-- first. show_action is the action that the fighter plays while he has the buff. If show_state is 1, the
-- effect hangerId is attached to him. `icon` is a sprite of the atlas "heads". If the buff has a flyIcon, the
-- buff's name is shown for a second, on that sprite of flyAtlas.
return {
    [1] = {
        name = "燃烧", type = 101, sort = 1, icon = "burning", hangerId = "flames", show_state = 1,
        flyAtlas = "fightNumAtlas", flyIcon = "plaque",
    },
    [2] = {
        name = "冰冻", type = 102, sort = 2, icon = "frozen", hangerId = "ice_block", show_state = 1, show_action = 5,
        flyAtlas = "fightNumAtlas", flyIcon = "plaque",
    },
    [3] = {
        name = "烛光", type = 201, sort = 3, icon = "candlelight", hangerId = "halo", show_state = 1,
        flyAtlas = "fightNumAtlas", flyIcon = "plaque",
    },
    [4] = {name = "隐身", type = 203, sort = 4, icon = "unseen", flyAtlas = "fightNumAtlas", flyIcon = "plaque"},
    -- A fighter can have this buff several times. The rows with type 99999 show how many times he has it:
    -- their ids consist of the buff's id and that number.
    [5] = {name = "Ember", type = 240, sort = 5, icon = "ember"},
    [51] = {name = "One Ember", type = 99999, sort = 6},
    [52] = {name = "Two Embers", type = 99999, sort = 6},
    [53] = {name = "Three Embers", type = 99999, sort = 6},
}
