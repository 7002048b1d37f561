-- What hangs on an actor: the model modelName from the file fileName in the folder `floder`. hang is "base" for his own
-- place, anything else for his model; pos_type 1 is half of his height up, 2 all of it. They are made for somebody who is
-- two steps high, and grow with larger ones. Pets are here, too, under numbers; their models lie in "/model/".
local function mark(name, pos_type)
    return {floder = "/effects/marks", fileName = name, modelName = name, hang = "base", pos_type = pos_type}
end
return {
    [3001] = {fileName = "ember_fox", modelName = "ember_fox"},
    [3002] = {fileName = "lantern_owl", modelName = "lantern_owl", nameOffset = 1.1},
    -- Around the feet of whoever is chosen: a friend, a foe, and one who is more than that.
    target_1 = mark "target_1",
    target_2 = mark "target_2",
    target_3 = mark "target_3",
    -- Above somebody who has a task, waits for it, or will be glad to hear of it.
    npc_task_accept = mark("npc_task_accept", 2),
    npc_task_doing = mark("npc_task_doing", 2),
    npc_task_finish = mark("npc_task_finish", 2),
    -- Above a house that opens its door for the first time.
    starlight = mark("starlight", 2),
    -- Buffs.
    flames = {floder = "/effects/fight", fileName = "flames", modelName = "flames", hang = "base"},
    ice_block = {floder = "/effects/fight", fileName = "ice_block", modelName = "ice_block", hang = "base"},
    halo = {floder = "/effects/fight", fileName = "halo", modelName = "halo", hang = "base", pos_type = 2},
}
