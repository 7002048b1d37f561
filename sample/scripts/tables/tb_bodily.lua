-- The boxes in which a click hits a model, in metres, and the sounds of a model when it is hurt or dies. A
-- model without a row has a box of a person's size, and no sounds. The sounds are rows of tb_music.
return {
    moss_imp = {box_center = {0, 0.75, 0}, box_size = {0.8, 1.5, 0.8}, master_model_hurt = "squeak"},
    bog_hound = {box_center = {0, 0.6, 0}, box_size = {0.6, 1.2, 1.6}},
    bridge_troll = {box_center = {0, 0.9, 0}, box_size = {1.2, 1.8, 1}, master_model_die = "growl"},
    hollow_king = {
        box_center = {0, 1.2, 0}, box_size = {0.9, 2.2, 0.9}, avatar_position = {0, 0.15, 0},
        master_model_die = "whisper", master_model_hurt = "great_bell",
    },
    -- Buildings. Their boxes include the signs above them, and don't turn with the building.
    lantern_hall = {box_center = {0, 5.7, 0}, box_size = {4.4, 11.4, 4.4}},
    star_tower = {box_center = {0, 4.6, 0}, box_size = {3.6, 9.2, 3.6}},
    inn = {box_center = {0, 2.8, -0.4}, box_size = {4.6, 5.6, 4}},
    forge = {box_center = {-1.4, 2.7, 0.35}, box_size = {7.2, 5.4, 3.1}},
    market = {box_center = {0.4, 1.9, 0}, box_size = {4.2, 3.8, 2.2}},
    well = {box_center = {0, 1.2, 0}, box_size = {3.4, 2.4, 3.4}},
}
