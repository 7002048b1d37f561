-- Functions that recordings for `./run --play` can call while the game runs with the SDK of a distribution
-- channel, as with `./run channel05`. For example, `call buyGold 60` buys gold.

function logInAtSdk()
    SDKInterface.Login()
end

--- Buys this much gold in the SDK's shop. Ten pieces of gold cost one unit of the player's money.
function buyGold(amount)
    SDKInterface.Instance:PointOut(tonumber(amount), amount / 10)
end

--- Switches on the setting that saves battery, see tables/tb_settings_const.lua.
function saveBattery()
    MsgUtil.callFunc("SCREEN_AUTO_DARK", "1")
end
