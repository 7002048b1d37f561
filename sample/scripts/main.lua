-- This script runs first. The client registers its C++ classes only during the next frames, so until then the
-- scripts just define functions and tables. The game begins in addLuaWindow().

require "config"
local login = require "login"
local look = require "look"
local townWindow = require "evening"
local people = require "people"
local fight = require "fight"
local plot = require "plot"
local singer = require "singer"
local buildings = require "town.buildings"
local notice = require "notice"
require "agreement"
require "controls"
require "phone"
require "records"
require "console"

--- The C++ code checks whether this table exists. If it does, the scripts are running.
DataCenter = {fightManager = {}}

--- Skips the opening story of a new player, for developers who have seen it often.
function skipBoot()
    DataCenter.isBootSkipped = true
end

--- The C++ code calls this when all its classes are registered.
function addLuaWindow()
    look.start()
    login.start()
    notice.start()
    townWindow.start()
    people.start()
    fight.start()
    plot.start()
    singer.start()
    buildings.start()
    print "scripts: ready"
    LuaUtil.setValue(66, 0)  -- downloads the rest of the game's files in the background
    MsgUtil.callFunc "INIT_LUA_COMPELETE"
    MsgUtil.callFunc(EventsDefine.UPDATE_END)
end

--- The C++ code calls this before it frees memory and collects the scripts' garbage.
function LuaGC()
    print(("scripts: %d KiB"):format(collectgarbage "count"))
end

--- The C++ code calls this when the player has logged out.
function clearLua()
    login.clear()
    people.clear()
    fight.clear()  -- the player may log out while a fight is being loaded
    singer.clear()
    buildings.clear()
end
