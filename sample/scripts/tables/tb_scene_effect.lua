-- Effects that always play in a scene. effectFile is a file in "/effects/scsEffects/", and effectName is the
-- effect's name in it. `pos` is in centimetres, `rot` in degrees.
return {
    [1] = {effectFile = "chimney_smoke", effectName = "chimney_smoke", pos = {258, 685, -120}},
    [2] = {effectFile = "chimney_smoke", effectName = "chimney_smoke", pos = {-552, 940, 308}, sca = {1.2, 1.2, 1.2}},
    [3] = {effectFile = "fireflies", effectName = "fireflies", pos = {-1200, 60, -700}},
    [4] = {effectFile = "hearth_fire", effectName = "hearth_fire", pos = {0, 175, 840}},
    [5] = {effectFile = "morning_mist", effectName = "morning_mist", pos = {0, -20, 2000}, sca = {2.5, 1, 1}},
}
