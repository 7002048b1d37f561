{
    "name": "Effect/Puff", "queue": 3050, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Core": [1, 1, 1, 1]},
    "fragment": [
        "// A puff of fire, dust or cold air, with another colour inside. tint.a is the part of its lifetime that",
        "// is left: the puff shrinks from its edge and breaks into pieces.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 2.0;",
        "    float age = 1.0 - tint.a;",
        "    float lumpPattern = sin(position.x * 5.0 + position.y * 2.0 + 1.0) *",
        "        sin(position.y * 6.0 - position.x * 2.5 + 0.5);",
        "    float tonguePattern = sin(position.x * 15.0 + lumpPattern * 2.5) *",
        "        sin(position.y * 9.0 - position.x * 4.0 + 2.0);",
        "    float density = max(1.0 - length(position), 0.0) *",
        "        (1.0 + 0.4 * lumpPattern + (0.12 + 0.4 * age) * tonguePattern);",
        "    float edgeDensity = mix(0.14, 1.0, age * age);",
        "    float coreOpacity = smoothstep(edgeDensity + 0.1, edgeDensity + 0.4, density) * _Core.a;",
        "    return vec4(mix(tint.rgb, _Core.rgb, coreOpacity), smoothstep(edgeDensity, edgeDensity + 0.06, density));",
        "}"]
}
