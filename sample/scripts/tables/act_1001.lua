-- What happens on the square when Tobin sings, see singer.lua: two imps come out of the woods to dance. Act 1001 is the
-- table of this name, and client/story/TimeLineData.h tells what its types do. Times are milliseconds, places hundredths
-- of a step.
local come, walk, finish, go, gesture, tell, shine = 3, 5, 6, 7, 8, 9, 16
local player, tobin, first, second = -1, 911, 912, 913
local cheer, bow, play, somersault = 12, 13, 3, 7

local function at(startTime, actType, targetId, what)
    local item = what or {}
    item.startTime, item.actType, item.targetId = startTime, actType, targetId
    return item
end

return {
    preLoad = {
        {type = 1, resName = "/model/monster/moss_imp"},
        {type = 1, resName = "/effects/fight/song_of_home"},
    },
    timeList = {
        at(400, gesture, tobin, {action = bow, actTime = 1}),
        at(400, tell, 0, {eventName = "tobin_greets"}),

        at(2600, gesture, tobin, {action = play, actTime = 1}),
        at(2600, shine, tobin, {effectName = "song_of_home"}),
        at(2600, tell, 0, {eventName = "tobin_sings"}),
        at(2800, come, first, {objId = 2001, pos = {1150, 6, -1120}, dir = 180}),
        at(2900, walk, first, {pos = {800, 6, -1210}, speed = 200}),
        at(3500, come, second, {objId = 2001, pos = {1150, 6, -1250}, dir = 180}),
        at(3600, walk, second, {pos = {440, 6, -1330}, speed = 330}),

        at(5200, tell, 0, {eventName = "imp_asks"}),
        at(6200, gesture, tobin, {action = play, actTime = 1}),
        at(6200, shine, tobin, {effectName = "song_of_home"}),
        at(6200, tell, 0, {eventName = "town_dances"}),
        at(6500, gesture, first, {action = somersault, actTime = 1}),
        at(6900, gesture, second, {action = somersault, actTime = 1}),
        at(7200, gesture, player, {action = cheer, actTime = 1}),
        at(7700, gesture, first, {action = cheer, actTime = 1}),
        at(8000, gesture, second, {action = somersault, actTime = 1}),

        at(9300, tell, 0, {eventName = "brock_sees_them"}),
        at(10200, walk, first, {pos = {1200, 6, -1120}, speed = 420}),
        at(10300, walk, second, {pos = {1200, 6, -1250}, speed = 420}),
        at(11300, go, first),
        at(11400, go, second),

        at(11300, gesture, tobin, {action = bow, actTime = 1}),
        at(11300, tell, 0, {eventName = "tobin_thanks"}),
        at(13800, finish, 0),
    },
}
