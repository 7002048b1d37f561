-- Short shows in place of the world: animations are rows of tb_animation, one after the other, and bgm is heard instead of
-- the music of the scene.
return {
    -- The evening begins above Emberhill, and somebody comes home.
    {animations = {1, 2}, bgm = "dusk"},
}
