-- The rooms of the hall, from 1 on without a gap. A room is the model prefab_name in "/model/uiroom/<prefab_src>", unless the
-- hall's scene has it already. cam_pos and cam_rot are the camera, model_pos and dir_y the hero in front of it, and
-- hallscene_mainlight_rot is from where the light falls on him. cam_fov2 is for narrow screens. Who wants to go to a room
-- with never_show stays where he is: it is only a name.
return {
    {fun_name = "Corridor", never_show = 1},
    {fun_name = "Store", never_show = 1},
    {
        fun_name = "Star Chamber", prefab_src = "star_chamber", prefab_name = "StarChamber",
        model_pos = {60, 0.28, 0.6}, dir_y = 180, hallscene_mainlight_rot = {28, 165, 0},
        cam_pos = {60, 1.7, -4.4}, cam_rot = {1, 0, 0}, cam_fov = 46, cam_fov2 = 52,
    },
    {
        fun_name = "Heroes", prefab_src = "armoury", prefab_name = "Armoury",
        model_pos = {60, 0.12, 1.4}, dir_y = 190, hallscene_mainlight_rot = {30, 145, 0},
        cam_pos = {60, 1.5, -4.4}, cam_rot = {3, 0, 0}, cam_fov = 42,  -- more would show the sky between the beams
    },
    {fun_name = "Round Table", never_show = 1},
    {fun_name = "Notice Board", never_show = 1},
    {fun_name = "Counter", never_show = 1},
}
