-- Sounds: the file fileName in "/audio/". play_rate is how often one is heard, of 100 times.
local function music(fileName)
    return {fileName = fileName, kind = 1, player_id = 1, play_rate = 100, loop = 1}
end
local function click(fileName)
    return {fileName = fileName, kind = 2, player_id = 4, play_rate = 100}
end
local function skill(fileName)
    return {fileName = fileName, kind = 6, player_id = 7, play_rate = 100}
end

return {
    town_evening = music "town_evening",
    hall_harp = music "hall_harp",
    fight_drums = music "fight_drums",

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
