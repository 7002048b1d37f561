-- Single values. Times are in seconds.
return {
    customer_service = {value = 2},  -- the platform says whether it has one
    main_ui_scene = {value = 10104},
    main_model_angle = {value = 190},  -- how a hero stands in the hall, unless his clothes say otherwise
    mainscene_hall_directlight_rot = {jsonvalue = {24, 168, 0}},  -- as the last sun shines into the hall
    mainscene_hall_directlight_shadow_strength = {strvalue = "0.8"},
    reconnect_time = {value = 3},
    manual_reconnect_time = {value = 2},
    server_reconnect_out_time = {value = 60},
}
