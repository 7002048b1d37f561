local messages = require "messages"

--- The account's roles, as the game server tells them.
local login = {classname = "Login", roles = {}}

function login.start()
    LuaUtil.addLuaMsg(50100001, login, login.onRoles, false)
end

function login:onRoles(packet)
    self.roles = messages.decode(packet.id, packet.data).role_list
    print(("login: %d roles"):format(#self.roles))
end

--- Enters the game without any window, at the gateway with this port: `call enter 6010` in a recording.
function enter(port)
    ServerConfig.single_server, ServerConfig.single_port = "127.0.0.1", port
    ServerConfig.userID, ServerConfig.flag = "alma", "sample"
    GlobalVar.isFirstEnterGame = true
    MsgUtil.callFunc(EventsDefine.SERVER_PROXY_CONNECT)
end

function login.clear()
    login.roles = {}
end

return login
