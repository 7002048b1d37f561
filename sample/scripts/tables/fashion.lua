-- Costumes: special models for heroes and buildings.
return {
    [1] = {modelFile = "alma_winter", modelId = "alma_winter"},
    [2] = {modelFile = "hall_lanterns", modelId = "hall_lanterns"},
}
