-- The models that buildings grow into. An id is that of the building with three more digits, its level.
return {
    [2002] = {modelFile = "forge_2", modelId = "forge_2"},
    [2003] = {modelFile = "forge_3", modelId = "forge_3"},
}
