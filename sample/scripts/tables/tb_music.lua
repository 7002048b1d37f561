-- Sounds. Each is the file fileName in "/audio/", which is made from the notes in sample/audio. play_rate is
-- the probability that the sound is played, in percent.
local function music(fileName)
    return {fileName = fileName, kind = 1, player_id = 1, play_rate = 100, loop = 1}
end
local function click(fileName)
    return {fileName = fileName, kind = 2, player_id = 4, play_rate = 100}
end
-- Sounds of which several can be heard at the same time.
local function event(fileName)
    return {fileName = fileName, kind = 2, player_id = 3, play_rate = 100}
end
local function skill(fileName)
    return {fileName = fileName, kind = 6, player_id = 7, play_rate = 100}
end

-- Sounds that are played before the player enters the game.
local function login(fileName, player_id, loop)
    return {fileName = fileName, kind = 4, player_id = player_id, play_rate = 100, loop = loop}
end

return {
    town_evening = music "town_evening",
    hall_harp = music "hall_harp",
    fight_drums = music "fight_drums",
    dusk = {fileName = "dusk", kind = 1, player_id = 9, play_rate = 100},  -- music of an animation sequence
    road_at_night = music "road_at_night",

    -- The creation of a role: its music, and the sounds of the three heroes.
    chuangjuebgm = login("chuangjuebgm", 1, 1),
    chuangjue1 = login("chuangjue1", 5),
    chuangjue2 = login("chuangjue2", 5),
    chuangjue3 = login("chuangjue3", 5),

    UIClick = click "click",  -- the C++ code plays this sound when a button is pressed

    ui_open = event "open",
    ui_close = event "close",
    ui_reward = event "reward",
    ui_error = event "error",

    -- The opening story: a sound for each hero who begins to speak, and one for the monster that wakes up.
    voice_alma = event "voice_alma",
    voice_brock = event "voice_brock",
    voice_fennel = event "voice_fennel",
    mountain_wakes = event "mountain_wakes",

    door_oak = click "door_oak",
    anvil = click "anvil",
    bell_small = click "bell_small",

    staff = skill "staff",
    hammer = skill "hammer",
    knife = skill "knife",
    harp = skill "harp",
    bow = skill "bow",
    squeak = skill "squeak",
    growl = skill "growl",
    whisper = skill "whisper",
    great_bell = skill "great_bell",
    alma_shout = skill "alma_shout",
}
