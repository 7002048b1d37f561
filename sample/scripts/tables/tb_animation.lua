-- The sections of animation sequences, which tb_animation_set puts together. prefabName is a bundle in
-- "/calculusTimeline/", which is made from the folder sequences/NAME. Times are in frames, 30 per second. The
-- times of sounds and events are rounded down to whole seconds. cam_shakes are like those of tb_skill.
return {
    {prefabName = "dusk", soundEffect = {"great_bell", 30}, cam_shakes = {{32, 50, 0.04, 0.07, 0, 12}}, ui_event = {1}},
    {prefabName = "homecoming", ui_event = {2}},
}
