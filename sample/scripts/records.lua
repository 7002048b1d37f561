-- Prints what the C++ code reads from the tables for some actors and a building. To see it in the log, write
-- a line like `9 call printRecords` into a recording for `./run --play`, see docs/running.md.

local buffs = require "tables.tb_buff"
local clothes = require "tables.tb_hero_clothes"

local monsterKind, buildingKind = 3, 18  -- values of the field "kind", see client/data/AnKind.h

function describeRecord(record)
    local folder = record.kind == buildingKind and "constructions/" or record.modelFolder
    local description = ("%s: /model/%s%s, size %.4g, name %s"):format(
        record.nickname, folder, record.srcCid, record.scale.x, record.nameColor)
    if record.kind == buildingKind then return description end
    local buffNames = {}
    record.buffDataList:forEach(function(buff) buffNames[#buffNames + 1] = buffs[buff.buffId].name end)
    return description .. ", buffs: " .. (buffNames[1] and table.concat(buffNames, ", ") or "none")
end

function printRecords()
    print("record of " .. describeRecord(PlayerData.getInstance().data))

    local imp = MonsterData()
    imp.objId, imp.kind, imp.roleId = 2001, monsterKind, 1
    imp:addBuffData(3, 1)  -- a row of tb_buff, and a number that tells apart the buffs of an actor
    imp:addBuffData(2, 2)
    print("record of " .. describeRecord(imp))

    local brock = FightHeroData()
    brock.objId, brock.nickname = 100201, clothes[100201].name
    brock:addBuffData(4, 3)
    print("record of " .. describeRecord(brock))

    local forge = StructureData()
    forge.objId, forge.kind, forge.level = 2, buildingKind, 3
    forge.nickname = getConfigInLua("tb_structure", 2, "name")
    print("record of " .. describeRecord(forge) .. ", grown into " .. forge.lvModelSrc)
end
