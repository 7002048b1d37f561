{
    "name": "Effect/Note", "queue": 3055, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "// A musical note: its head, its stem and its flag.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 2.0, headOffset = position - vec2(-0.22, -0.58);",
        "    float distanceOutside = length(vec2(headOffset.x * 0.9 - headOffset.y * 0.35,",
        "        headOffset.y * 1.3 + headOffset.x * 0.2)) - 0.3;",
        "    distanceOutside = min(distanceOutside, max(abs(position.x - 0.06) - 0.055, abs(position.y - 0.12) - 0.72));",
        "    float flagShift = (0.84 - position.y) * 0.75;",
        "    distanceOutside = min(distanceOutside,",
        "        max(abs(position.x - 0.06 - flagShift) - 0.1 + 0.05 * flagShift, abs(position.x - 0.3) - 0.26));",
        "    return vec4(tint.rgb,",
        "        min(tint.a * 2.5, 1.0) * (1.0 - smoothstep(0.0, fwidth(position.x) * 1.5 + 0.01, distanceOutside)));",
        "}"]
}
