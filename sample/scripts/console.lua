--- Prints what a line of Lua gives. In a recording `call run LuaUtil.setValue(129)` names what lies under the pointer.
function run(line)
    print("run " .. line, assert(loadstring("return " .. line))())
end
