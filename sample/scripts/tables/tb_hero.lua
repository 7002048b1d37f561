-- The heroes. carrer: 1 fighter, 2 guard, 3 mage, 4 healer, 5 archer. skills are rows of tb_skill; in the sample
-- game, fight.json decides which of them he uses. A hero's clothes are rows of tb_hero_clothes: their ids consist of
-- his id and two more digits. life, attack, defence and about are only shown in the hero's window. nameHight is the
-- height of the name above the feet, in metres.
return {
    [1001] = {name = "阿尔玛", carrer = 3, gender = 2, nameHight = 2.25, spd = 1, skills = {100101, 100102, 100103},
        life = 820, attack = 96, defence = 40, about = "镇上的灯都认得她。迷路的人跟着她的灯笼，总能回家。"},
    [1002] = {name = "布洛克", carrer = 2, gender = 1, nameHight = 1.75, spd = 0.9, skills = {100201, 100202},
        life = 1460, attack = 58, defence = 92, about = "白天打铁，晚上守门。他的盾牌是自己的店门改的。"},
    [1003] = {name = "小茴", carrer = 1, gender = 2, nameHight = 1.7, spd = 1.2, skills = {100301, 100302},
        life = 760, attack = 88, defence = 34, about = "跑得比风还快，只有面包香能让她停下来。"},
    [1004] = {name = "伊索尔德", carrer = 3, gender = 2, nameHight = 2.3, spd = 1, skills = {100401, 100402},
        life = 790, attack = 102, defence = 36, about = "披风像一道冻住的瀑布，说话却很暖。"},
    [1005] = {name = "托宾", carrer = 4, gender = 1, nameHight = 2.1, spd = 1, skills = {100501, 100502},
        life = 900, attack = 42, defence = 48, about = "琴声一响，伤口就不疼了，账单除外。"},
    [1006] = {name = "雷恩", carrer = 5, gender = 2, nameHight = 1.75, spd = 1.1, skills = {100601, 100602},
        life = 810, attack = 92, defence = 38, about = "帽子上的羽毛指向哪里，箭就飞向哪里。"},
    -- The player's own role: a warrior or a mage.
    [1007] = {name = "战士", carrer = 1, gender = 1, nameHight = 1.9, spd = 1, skills = {}},
    [1008] = {name = "法师", carrer = 3, gender = 1, nameHight = 2.3, spd = 1, skills = {}},
}
