-- The sections of these shows: prefabName is a bundle in "/calculusTimeline/", made of sequences/NAME. Frames are thirtieths of
-- a second; sounds and events come at full seconds. A shake has its first and last frame, how far along each axis, and how
-- often it swings.
return {
    {prefabName = "dusk", soundEffect = {"great_bell", 30}, cam_shakes = {{32, 50, 0.04, 0.07, 0, 12}}, ui_event = {1}},
    {prefabName = "homecoming", ui_event = {2}},
}
