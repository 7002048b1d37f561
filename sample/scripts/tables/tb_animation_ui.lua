-- What the screen shows meanwhile, see sequence.lua.
return {
    {show_frame = 90},  -- the name of the town comes
    {show_frame = 30},  -- and goes
}
