{
    "name": "Effect/Note", "queue": 3055, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "// A musical note: its head, its stem and its flag.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 2.0, head = place - vec2(-0.22, -0.58);",
        "    float far = length(vec2(head.x * 0.9 - head.y * 0.35, head.y * 1.3 + head.x * 0.2)) - 0.3;",
        "    far = min(far, max(abs(place.x - 0.06) - 0.055, abs(place.y - 0.12) - 0.72));",
        "    float down = (0.84 - place.y) * 0.75;",
        "    far = min(far, max(abs(place.x - 0.06 - down) - 0.1 + 0.05 * down, abs(place.x - 0.3) - 0.26));",
        "    return vec4(tint.rgb, min(tint.a * 2.5, 1.0) * (1.0 - smoothstep(0.0, fwidth(place.x) * 1.5 + 0.01, far)));",
        "}"]
}
