-- Who sets out from the hall. carrer: 1 fighter, 2 guard, 3 mage, 4 healer, 5 archer. skills are rows of tb_skill.
-- What a hero wears is in tb_hero_clothes, under his id with two more digits.
return {
    [1001] = {name = "Alma", carrer = 3, gender = 2, nameHight = 2.25, spd = 1, skills = {100101, 100102, 100103}},
    [1002] = {name = "Brock", carrer = 2, gender = 1, nameHight = 1.75, spd = 0.9, skills = {100201, 100202}},
    [1003] = {name = "Fennel", carrer = 1, gender = 2, nameHight = 1.7, spd = 1.2, skills = {100301, 100302}},
    [1004] = {name = "Ysolde", carrer = 3, gender = 2, nameHight = 2.3, spd = 1, skills = {100401, 100402}},
    [1005] = {name = "Tobin", carrer = 4, gender = 1, nameHight = 2.1, spd = 1, skills = {100501, 100502}},
    [1006] = {name = "Wren", carrer = 5, gender = 2, nameHight = 1.75, spd = 1.1, skills = {100601, 100602}},
}
