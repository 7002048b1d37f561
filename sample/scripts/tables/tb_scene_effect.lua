-- What always plays in a scene: the file in "/effects/scsEffects/", its name in there and where it stands. rot is in
-- degrees; without sca it has the size that it was made in.
return {
    [1] = {effectFile = "chimney_smoke", effectName = "chimney_smoke", pos = {-6.2, 5.4, 3}},
    [2] = {effectFile = "forge_sparks", effectName = "forge_sparks", pos = {9, 1.2, -2.5}, rot = {0, 90, 0}},
    [3] = {effectFile = "fireflies", effectName = "fireflies", pos = {0, 1, -8}, sca = {2, 1, 2}},
    [4] = {effectFile = "hearth_fire", effectName = "hearth_fire", pos = {0, 0.3, 4}},
    [5] = {effectFile = "river_mist", effectName = "river_mist", pos = {0, -1.5, 6}, sca = {3, 1, 1}},
}
