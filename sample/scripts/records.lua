-- What the core knows of people, pets and houses. `call printRecords` in a recording shows some of the sample's.

local buffs = require "tables.tb_buff"
local clothes = require "tables.tb_hero_clothes"

local monster, house = 3, 18  -- kinds of things

--- A line for one record.
function describeRecord(record)
    local folder = record.kind == house and "constructions/" or record.modelFolder
    local text = ("%s: /model/%s%s, size %.4g, name %s"):format(
        record.nickname, folder, record.srcCid, record.scale.x, record.nameColor)
    if record.kind == house then return text end
    local carried = {}
    record.buffDataList:forEach(function(buff) carried[#carried + 1] = buffs[buff.buffId].name end)
    return text .. ", buffs: " .. (carried[1] and table.concat(carried, ", ") or "none")
end

function printRecords()
    print("record of " .. describeRecord(PlayerData.getInstance().data))

    local imp = MonsterData()
    imp.objId, imp.kind, imp.roleId = 2001, monster, 1
    imp:addBuffData(3, 1)
    imp:addBuffData(2, 2)
    print("record of " .. describeRecord(imp))

    local brock = FightHeroData()
    brock.objId, brock.nickname = 100201, clothes[100201].name
    brock:addBuffData(4, 3)
    print("record of " .. describeRecord(brock))

    local forge = StructureData()
    forge.objId, forge.kind, forge.level = 2, house, 3
    forge.nickname = getConfigInLua("tb_structure", 2, "name")
    print("record of " .. describeRecord(forge) .. ", grown into " .. forge.lvModelSrc)
end
