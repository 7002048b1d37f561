local messages = require "messages"
local waiting = require "waiting"

--- The account's roles, as the game server tells them.
local login = {classname = "Login", roles = {}}

function login.start()
    waiting.start()
    LuaUtil.addLuaMsg(50100001, login, login.onRoles, false)
    LuaUtil.addLuaMsg(50100003, login, login.onRoleMade, false)
end

--- If the account has roles, the core enters the game with the first one.
function login:onRoles(packet)
    if packet.errno ~= 0 then return end
    self.roles = messages.decode(packet.id, packet.data).role_list
    print(("login: %d roles"):format(#self.roles))
    if #self.roles == 0 then
        MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("CreateRoleWindow", WinParam.ACTION_OPEN, nil))
    end
end

function login:onRoleMade(packet)
    if packet.errno ~= 0 then return end  -- the name is taken, which the core tells the player
    MsgUtil.callFunc(EventsDefine.START_LOGIN_GAME, int64(messages.decode(packet.id, packet.data).role_id))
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
