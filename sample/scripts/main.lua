-- Runs first. The core's classes appear over the next frames, so here only functions and tables are made; the
-- game begins in addLuaWindow().

require "config"
local login = require "login"
local look = require "look"
local evening = require "evening"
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

--- When this table exists, the core knows that the scripts are running.
DataCenter = {fightManager = {}}

--- Leaves out the opening story, for developers who have seen it a hundred times.
function skipBoot()
    DataCenter.isBootSkipped = true
end

--- The core calls this when all its classes are there.
function addLuaWindow()
    look.start()
    login.start()
    notice.start()
    evening.start()
    people.start()
    fight.start()
    plot.start()
    singer.start()
    buildings.start()
    print "scripts: ready"
    LuaUtil.setValue(66, 0)  -- the files that can wait are downloaded from now on
    MsgUtil.callFunc "INIT_LUA_COMPELETE"
    MsgUtil.callFunc(EventsDefine.UPDATE_END)
end

--- The core frees memory and collects the scripts' garbage right after this.
function LuaGC()
    print(("scripts: %d KiB"):format(collectgarbage "count"))
end

--- The player has logged out.
function clearLua()
    login.clear()
    people.clear()
    fight.clear()  -- its window does this when it closes, but may not have opened yet
    singer.clear()
    buildings.clear()
end
