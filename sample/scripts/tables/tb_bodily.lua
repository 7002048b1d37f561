-- The bodies of models: the box that is clicked, where the model stands in it, and how it sounds. One without a row is
-- as tall as a person and silent. The sounds are rows of tb_music.
return {
    moss_imp = {box_center = {0, 0.5, 0}, box_size = {0.7, 1, 0.7}, master_model_hurt = "squeak"},
    bridge_troll = {box_center = {0, 1.2, 0}, box_size = {1.6, 2.4, 1.4}, master_model_die = "growl"},
    hollow_king = {
        box_center = {0, 1.4, 0}, box_size = {1.2, 2.8, 1.2}, avatar_position = {0, 0.25, 0},
        master_model_die = "whisper", master_model_hurt = "great_bell",
    },
}
