{
    "name": "Stage/Lake", "queue": 1900, "blend": "none",
    "properties": {"_Eye": [0, 1.7, -4, 0]},
    "fragment": [
        "// The lake mirrors the sky: dark near the camera, orange in the distance, and broken by small waves.",
        "vec4 shade() {",
        "    vec3 offsetFromEye = worldPosition - _Eye.xyz;",
        "    float eyeDistance = length(offsetFromEye.xz);",
        "    float distanceFraction = clamp(1.0 - 3.6 / eyeDistance, 0.0, 1.0);",
        "    vec3 colour = mix(vec3(0.07, 0.10, 0.19), vec3(0.32, 0.28, 0.44), smoothstep(0.2, 0.9, distanceFraction));",
        "    colour = mix(colour, vec3(0.86, 0.58, 0.44), smoothstep(0.9, 0.98, distanceFraction) * 0.75);",
        "    float wavePattern = sin(offsetFromEye.z * 2.3 + sin(offsetFromEye.x * 0.7) * 2.0) *",
        "        sin(offsetFromEye.x * 0.9 + offsetFromEye.z * 0.6);",
        "    colour += vec3(0.30, 0.20, 0.16) * smoothstep(0.72, 0.98, wavePattern) *",
        "        smoothstep(0.4, 0.9, distanceFraction);",
        "    return vec4(colour, 1.0);",
        "}"]
}
