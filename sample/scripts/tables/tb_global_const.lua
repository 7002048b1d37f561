-- Times are in seconds.
return {
    -- 2: the button for customer service is only shown if the platform's SDK offers it
    customer_service = {value = 2},
    main_ui_scene = {value = 10104},
    main_model_angle = {value = 190},  -- direction of the hero in the hall, if tb_hero_clothes has none
    mainscene_hall_directlight_rot = {jsonvalue = {24, 168, 0}},  -- direction of the evening sun in the hall
    mainscene_hall_directlight_shadow_strength = {strvalue = "0.8"},
    reconnect_time = {value = 3},
    manual_reconnect_time = {value = 2},
    server_reconnect_out_time = {value = 60},
}
