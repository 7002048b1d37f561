{
    "name": "Effect/Puff", "queue": 3050, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Core": [1, 1, 1, 1]},
    "fragment": [
        "// A puff of fire, dust or cold air, with another colour inside. tint.a is the part of its lifetime that",
        "// is left: the puff shrinks from its edge and breaks into pieces.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 2.0;",
        "    float age = 1.0 - tint.a;",
        "    float lumps = sin(place.x * 5.0 + place.y * 2.0 + 1.0) * sin(place.y * 6.0 - place.x * 2.5 + 0.5);",
        "    float tongues = sin(place.x * 15.0 + lumps * 2.5) * sin(place.y * 9.0 - place.x * 4.0 + 2.0);",
        "    float near = max(1.0 - length(place), 0.0) * (1.0 + 0.4 * lumps + (0.12 + 0.4 * age) * tongues);",
        "    float edge = mix(0.14, 1.0, age * age);",
        "    float inside = smoothstep(edge + 0.1, edge + 0.4, near) * _Core.a;",
        "    return vec4(mix(tint.rgb, _Core.rgb, inside), smoothstep(edge, edge + 0.06, near));",
        "}"]
}
