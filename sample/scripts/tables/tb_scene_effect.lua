-- What always plays in a scene: the file in "/effects/scsEffects/", its name in there and where it stands, in hundredths
-- of a step. rot is in degrees; without sca it has the size that it was made in.
return {
    [1] = {effectFile = "chimney_smoke", effectName = "chimney_smoke", pos = {258, 685, -120}},
    [2] = {effectFile = "chimney_smoke", effectName = "chimney_smoke", pos = {-552, 940, 308}, sca = {1.2, 1.2, 1.2}},
    [3] = {effectFile = "fireflies", effectName = "fireflies", pos = {-1200, 60, -700}},
    [4] = {effectFile = "hearth_fire", effectName = "hearth_fire", pos = {0, 175, 840}},
    [5] = {effectFile = "morning_mist", effectName = "morning_mist", pos = {0, -20, 2000}, sca = {2.5, 1, 1}},
}
