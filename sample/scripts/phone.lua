-- Functions that recordings for `./run --play` can call while the game runs with the SDK of a distribution
-- channel, as with `./run channel05`. For example, `call buyGold 60` buys gold.

--- Opens the SDK's login window.
function logInAtSdk()
    SDKInterface.Login()
end

--- Buys this much gold in the SDK's shop. Ten pieces of gold cost one unit of the player's money.
function buyGold(amount)
    SDKInterface.Instance:PointOut(tonumber(amount), amount / 10)
end

--- Switches on the setting that saves battery: the screen goes dark when nobody touches it for a while.
--- tables/tb_settings_const.lua has the delay.
function saveBattery()
    MsgUtil.callFunc("SCREEN_AUTO_DARK", "1")
end
