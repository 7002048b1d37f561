-- Sounds. Each is the file fileName in "/audio/", which is made from the notes in sample/audio. play_rate is
-- the probability that the sound is played, in percent. client/media/AudioDefine.h explains `kind` and player_id.
local function music(fileName)
    return {fileName = fileName, kind = 1, player_id = 1, play_rate = 100, loop = 1}
end
-- Sounds of which only one can be heard at a time, like that of a pressed button.
local function clickSound(fileName)
    return {fileName = fileName, kind = 2, player_id = 4, play_rate = 100}
end
-- Sounds of which several can be heard at the same time.
local function overlappingSound(fileName)
    return {fileName = fileName, kind = 2, player_id = 3, play_rate = 100}
end
local function skillSound(fileName)
    return {fileName = fileName, kind = 6, player_id = 7, play_rate = 100}
end

-- Sounds that are played before the player enters the game.
local function loginSound(fileName, player_id, loop)
    return {fileName = fileName, kind = 4, player_id = player_id, play_rate = 100, loop = loop}
end

return {
    town_evening = music "town_evening",
    hall_harp = music "hall_harp",
    fight_drums = music "fight_drums",
    dusk = {fileName = "dusk", kind = 1, player_id = 9, play_rate = 100},  -- music of an animation sequence
    road_at_night = music "road_at_night",

    -- The creation of a role: its music, and the sounds of the three heroes.
    chuangjuebgm = loginSound("chuangjuebgm", 1, 1),
    chuangjue1 = loginSound("chuangjue1", 5),
    chuangjue2 = loginSound("chuangjue2", 5),
    chuangjue3 = loginSound("chuangjue3", 5),

    UIClick = clickSound "click",  -- the C++ code plays this sound when a button is pressed

    ui_open = overlappingSound "open",
    ui_close = overlappingSound "close",
    ui_reward = overlappingSound "reward",
    ui_error = overlappingSound "error",

    -- The opening story: a sound for each hero who begins to speak, and one for the monster that wakes up.
    voice_alma = overlappingSound "voice_alma",
    voice_brock = overlappingSound "voice_brock",
    voice_fennel = overlappingSound "voice_fennel",
    mountain_wakes = overlappingSound "mountain_wakes",

    door_oak = clickSound "door_oak",
    anvil = clickSound "anvil",
    bell_small = clickSound "bell_small",

    staff = skillSound "staff",
    hammer = skillSound "hammer",
    knife = skillSound "knife",
    harp = skillSound "harp",
    bow = skillSound "bow",
    squeak = skillSound "squeak",
    growl = skillSound "growl",
    whisper = skillSound "whisper",
    great_bell = skillSound "great_bell",
    alma_shout = skillSound "alma_shout",
}
