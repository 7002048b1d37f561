-- What the player can switch on. The screen goes dark after so many seconds, to so much of 100.
return {
    auto_dark_delay = {value = 30},
    dark_brightness = {value = 20},
}
