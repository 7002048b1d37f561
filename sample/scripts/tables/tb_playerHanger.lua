-- Effects and pets that accompany an actor. Each is the model modelName in the file fileName of the folder
-- `floder`. If `hang` is "base" or missing, the effect is attached to the actor's root object, otherwise to
-- his model. pos_type is its height: 1 at half the actor's height, 2 at his top. The effects are made for an
-- actor of two metres. Taller actors have larger effects. The rows with a number as their id are pets, whose
-- models lie in "/model/".
local function mark(name, pos_type)
    return {floder = "/effects/marks", fileName = name, modelName = name, hang = "base", pos_type = pos_type}
end
return {
    [3001] = {fileName = "ember_fox", modelName = "ember_fox"},
    [3002] = {fileName = "lantern_owl", modelName = "lantern_owl", nameOffset = 1.1},
    -- Rings around the feet of the selected actor: somebody who can't be attacked, an enemy, and a boss.
    target_1 = mark "target_1",
    target_2 = mark "target_2",
    target_3 = mark "target_3",
    -- Signs above somebody who has a task for the player, whose task isn't done yet, or whose task is done.
    npc_task_accept = mark("npc_task_accept", 2),
    npc_task_doing = mark("npc_task_doing", 2),
    npc_task_finish = mark("npc_task_finish", 2),
    -- A firework above a building that has just been unlocked.
    starlight = mark("starlight", 2),
    -- Effects of buffs.
    flames = {floder = "/effects/fight", fileName = "flames", modelName = "flames", hang = "base"},
    ice_block = {floder = "/effects/fight", fileName = "ice_block", modelName = "ice_block", hang = "base"},
    halo = {floder = "/effects/fight", fileName = "halo", modelName = "halo", hang = "base", pos_type = 2},
}
