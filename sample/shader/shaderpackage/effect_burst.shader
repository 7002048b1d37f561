{
    "name": "Effect/Burst", "queue": 3070, "blend": "alpha", "showsBacks": true, "writesDepth": false, "testsDepth": false,
    "properties": {"_Points": 9},
    "fragment": [
        "// A star that is shown at a hit, and opens from the middle. tint.a is the part of its lifetime that is left.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 2.0;",
        "    float age = 1.0 - tint.a, angle = atan(position.y, position.x);",
        "    float spikeHeight = pow(abs(cos(angle * _Points * 0.5)), 5.0);",
        "    float outlineRadius = mix(0.3, 0.78 + 0.2 * sin(angle * 3.0 + 1.3), spikeHeight);",
        "    float relativeRadius = length(position) / outlineRadius, holeRadius = age * age * 1.1;",
        "    float starOpacity = (1.0 - smoothstep(0.9, 1.0, relativeRadius)) *",
        "        smoothstep(holeRadius - 0.15, holeRadius, relativeRadius);",
        "    return vec4(mix(vec3(1.0), tint.rgb, smoothstep(0.35, 0.85, relativeRadius)), starOpacity);",
        "}"]
}
