-- For developers: functions for recordings.

--- Prints what a line of Lua gives. In a recording `call run LuaUtil.setValue(129)` names what lies under the pointer.
function run(line)
    print("run " .. line, assert(loadstring("return " .. line))())
end

--- `call openWindow Lua_ShopWindow`
function openWindow(name) MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam(name, WinParam.ACTION_OPEN, nil)) end
