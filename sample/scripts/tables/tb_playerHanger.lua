-- What hangs on an actor: the model modelName from the file fileName in the folder `floder`. hang is a bone, or "base"
-- for his own place; pos_type 1 is half of his height up, 2 all of it. Pets are here, too, under numbers; their models
-- lie in "/model/".
return {
    [3001] = {fileName = "ember_fox", modelName = "ember_fox"},
    [3002] = {fileName = "lantern_owl", modelName = "lantern_owl", nameOffset = 1.1},
    flames = {floder = "effects/fight", fileName = "flames", modelName = "flames", hang = "base", pos_type = 1},
    ice_block = {floder = "effects/fight", fileName = "ice_block", modelName = "ice_block", hang = "base"},
    halo = {
        floder = "effects/fight", fileName = "halo", modelName = "halo", hang = "base", pos_type = 2,
        offset_sca = {0.8, 0.8, 0.8}, offset_rot = {90, 0, 0},
    },
}
