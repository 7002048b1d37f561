-- The rooms of the hall, from 1 on without a gap. Each has its own set in the scene, called prefab_name, and a place
-- for the hero who stands there. never_show: a room without a set of its own.
return {
    {
        fun_name = "Corridor", prefab_src = "corridor", prefab_name = "Corridor", never_show = 1,
        cam_pos = {0, 1.6, -6}, cam_rot = {4, 0, 0}, cam_fov = 40, cam_fov2 = 44,
    },
    {
        fun_name = "Store", prefab_src = "store", prefab_name = "Store",
        model_pos = {-1.2, 0, 2}, dir_y = 165, hallscene_mainlight_rot = {40, 30, 0},
        cam_pos = {0, 1.5, -3}, cam_rot = {6, 0, 0}, cam_fov = 40, cam_fov2 = 44,
    },
    {
        fun_name = "Star Chamber", prefab_src = "star_chamber", prefab_name = "StarChamber",
        model_pos = {0, 0, 3}, dir_y = 180, hallscene_mainlight_rot = {70, 0, 0}, directlight_off = 1,
        cam_pos = {0, 1.8, -4}, cam_rot = {2, 0, 0}, cam_fov = 46, cam_fov2 = 50,
    },
    {
        fun_name = "Heroes", prefab_src = "armoury", prefab_name = "Armoury",
        model_pos = {0.8, 0, 2}, dir_y = 200, hallscene_mainlight_rot = {35, -40, 0},
        cam_pos = {0, 1.4, -3}, cam_rot = {4, 0, 0}, cam_fov = 36, cam_fov2 = 40,
    },
    {
        fun_name = "Round Table", prefab_src = "round_table", prefab_name = "RoundTable",
        model_pos = {0, 0, 2.5}, dir_y = 180, hallscene_mainlight_rot = {50, 20, 0},
        cam_pos = {0, 2.2, -4}, cam_rot = {12, 0, 0}, cam_fov = 42, cam_fov2 = 46,
    },
    {
        fun_name = "Notice Board", prefab_src = "notice_board", prefab_name = "NoticeBoard",
        model_pos = {-1, 0, 2}, dir_y = 150, hallscene_mainlight_rot = {45, 45, 0},
        cam_pos = {0, 1.5, -3}, cam_rot = {5, 0, 0}, cam_fov = 38, cam_fov2 = 42,
    },
    {
        fun_name = "Counter", prefab_src = "counter", prefab_name = "Counter",
        model_pos = {1, 0, 2}, dir_y = 210, hallscene_mainlight_rot = {45, -45, 0},
        cam_pos = {0, 1.5, -3}, cam_rot = {5, 0, 0}, cam_fov = 38, cam_fov2 = 42,
    },
}
