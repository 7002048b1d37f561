-- Functions that developers call in recordings for `./run --play`, see docs/running.md.

--- Prints the value of a Lua expression. For example, `call run LuaUtil.setValue(129)` prints the name of the
--- object under the pointer.
function run(expression)
    print("run " .. expression, assert(loadstring("return " .. expression))())
end

--- Opens the window with this name. For example, `call openWindow Lua_ShopWindow` opens the market.
function openWindow(name) MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam(name, WinParam.ACTION_OPEN, nil)) end
