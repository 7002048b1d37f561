-- What a recording can do where the channel has an SDK: `call buyGold 60`. The README tells how it plays the phone.

--- The platform's SDK asks who plays.
function logInAtSdk()
    SDKInterface.Login()
end

--- Ten pieces for one of the player's money.
function buyGold(amount)
    SDKInterface.Instance:PointOut(tonumber(amount), amount / 10)
end

--- The screen goes dark when nobody touches it for a while, see tables/tb_settings_const.lua.
function saveBattery()
    MsgUtil.callFunc("SCREEN_AUTO_DARK", "1")
end
