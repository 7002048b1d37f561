-- The models of upgraded buildings. Each id consists of the building's id and its level, with three digits.
return {
    [2002] = {modelFile = "forge_2", modelId = "forge_2"},
    [2003] = {modelFile = "forge_3", modelId = "forge_3"},
}
