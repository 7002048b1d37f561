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

function login.clear()
    login.roles = {}
end

return login
