-- The rooms of the main hall, numbered from 1 without gaps. prefab_name is the model of a room, in
-- "/model/uiroom/<prefab_src>". A room without a model belongs to the hall's own scene. cam_pos and cam_rot
-- are the position and direction of the camera, model_pos and dir_y those of the hero.
-- hallscene_mainlight_rot is the direction of the light on him. cam_fov2 is used on narrow screens. A room
-- with never_show has only a name, and the player can't enter it.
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
        -- With a wider view, the camera would see the sky between the beams.
        cam_pos = {60, 1.5, -4.4}, cam_rot = {3, 0, 0}, cam_fov = 42,
    },
    {fun_name = "Round Table", never_show = 1},
    {fun_name = "Notice Board", never_show = 1},
    {fun_name = "Counter", never_show = 1},
}
