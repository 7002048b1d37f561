-- The setting that saves battery: if nobody touches the screen for auto_dark_delay seconds, its brightness is
-- reduced to dark_brightness percent.
return {
    auto_dark_delay = {value = 30},
    dark_brightness = {value = 20},
}
