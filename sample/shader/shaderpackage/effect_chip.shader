{
    "name": "Effect/Chip", "queue": 3055, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Round": 0},
    "fragment": [
        "// A splinter with a bright and a dark half. With _Round 1, it has the shape of a leaf.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 2.0;",
        "    float splinterWidth = min((1.0 + position.y) * 0.35, (1.0 - position.y) * 0.85);",
        "    float halfWidth = mix(splinterWidth, 0.42 * cos(position.y * 1.5707963), _Round);",
        "    float edgeWidth = fwidth(position.x) + 0.01;",
        "    float brightness = position.x > 0.0 ? 1.0 : 0.72;",
        "    return vec4(tint.rgb * brightness,",
        "        min(tint.a * 3.0, 1.0) * smoothstep(0.0, edgeWidth, halfWidth - abs(position.x)));",
        "}"]
}
