-- The models of upgraded buildings. An id is the building's id in tb_structure times 1000, plus its level.
return {
    [2002] = {modelFile = "forge_2", modelId = "forge_2"},
    [2003] = {modelFile = "forge_3", modelId = "forge_3"},
}
