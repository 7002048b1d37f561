-- Act 1001: Tobin sings on the town's square, and two imps come out of the woods to dance, see singer.lua.
-- client/story/TimeLineData.h explains actType. Times are in milliseconds, positions in centimetres.
local addActor, walk, endAct, removeActor, playAction, raiseEvent, playEffect = 3, 5, 6, 7, 8, 9, 16
local player, tobin, firstImp, secondImp = -1, 911, 912, 913  -- ids of the actors; -1 is always the player's own role
local cheer, bow, playHarp, somersault = 12, 13, 3, 7         -- actions of the actors' models

local function at(startTime, actType, targetId, otherFields)
    local timedAction = otherFields or {}
    timedAction.startTime, timedAction.actType, timedAction.targetId = startTime, actType, targetId
    return timedAction
end

return {
    preLoad = {
        {type = 1, resName = "/model/monster/moss_imp"},
        {type = 1, resName = "/effects/fight/song_of_home"},
    },
    timeList = {
        at(400, playAction, tobin, {action = bow, actTime = 1}),
        at(400, raiseEvent, 0, {eventName = "tobin_greets"}),

        at(2600, playAction, tobin, {action = playHarp, actTime = 1}),
        at(2600, playEffect, tobin, {effectName = "song_of_home"}),
        at(2600, raiseEvent, 0, {eventName = "tobin_sings"}),
        at(2800, addActor, firstImp, {objId = 2001, pos = {1150, 6, -1120}, dir = 180}),
        at(2900, walk, firstImp, {pos = {800, 6, -1210}, speed = 200}),
        at(3500, addActor, secondImp, {objId = 2001, pos = {1150, 6, -1250}, dir = 180}),
        at(3600, walk, secondImp, {pos = {440, 6, -1330}, speed = 330}),

        at(5200, raiseEvent, 0, {eventName = "imp_asks"}),
        at(6200, playAction, tobin, {action = playHarp, actTime = 1}),
        at(6200, playEffect, tobin, {effectName = "song_of_home"}),
        at(6200, raiseEvent, 0, {eventName = "town_dances"}),
        at(6500, playAction, firstImp, {action = somersault, actTime = 1}),
        at(6900, playAction, secondImp, {action = somersault, actTime = 1}),
        at(7200, playAction, player, {action = cheer, actTime = 1}),
        at(7700, playAction, firstImp, {action = cheer, actTime = 1}),
        at(8000, playAction, secondImp, {action = somersault, actTime = 1}),

        at(9300, raiseEvent, 0, {eventName = "brock_sees_them"}),
        at(10200, walk, firstImp, {pos = {1200, 6, -1120}, speed = 420}),
        at(10300, walk, secondImp, {pos = {1200, 6, -1250}, speed = 420}),
        at(11300, removeActor, firstImp),
        at(11400, removeActor, secondImp),

        at(11300, playAction, tobin, {action = bow, actTime = 1}),
        at(11300, raiseEvent, 0, {eventName = "tobin_thanks"}),
        at(13800, endAct, 0),
    },
}
