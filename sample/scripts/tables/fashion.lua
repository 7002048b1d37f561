-- Costumes, for heroes and houses.
return {
    [1] = {modelFile = "alma_winter", modelId = "alma_winter"},
    [2] = {modelFile = "hall_lanterns", modelId = "hall_lanterns"},
}
