-- Animation sequences: short films that are shown instead of the game world. `animations` are rows of
-- tb_animation, which play one after the other. `bgm` replaces the music of the scene.
return {
    -- The evening begins in the town, and Alma comes home.
    {animations = {1, 2}, bgm = "dusk"},
}
