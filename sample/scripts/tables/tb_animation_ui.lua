-- Events during an animation sequence, at which sequence.lua changes the titles on the screen.
return {
    {show_frame = 90},  -- shows the name of the town
    {show_frame = 30},  -- hides it again
}
