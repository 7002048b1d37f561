local messages = require "messages"
local waiting = require "waiting"

local login = {classname = "Login", roles = {}}

function login.start()
    waiting.start()
    LuaUtil.addLuaMsg(50100001, login, login.onRoles, false)
    LuaUtil.addLuaMsg(50100003, login, login.onRoleMade, false)
end

--- Called when the server has sent the account's roles. If there are any, the C++ code enters the game with
--- the first one. Otherwise this function opens the window in which the player creates a role.
function login:onRoles(packet)
    if packet.errno ~= 0 then return end
    self.roles = messages.decode(packet.id, packet.data).role_list
    print(("login: %d roles"):format(#self.roles))
    if #self.roles == 0 then
        MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("CreateRoleWindow", WinParam.ACTION_OPEN, nil))
    end
end

function login:onRoleMade(packet)
    if packet.errno ~= 0 then return end  -- the name is taken; the C++ code tells the player
    MsgUtil.callFunc(EventsDefine.START_LOGIN_GAME, int64(messages.decode(packet.id, packet.data).role_id))
end

--- Enters the game without the login windows, on the game server that has this port on the same machine.
--- Developers use it in recordings for `./run --play`, with a line like `2 call enter 6010`.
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
