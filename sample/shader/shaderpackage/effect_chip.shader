{
    "name": "Effect/Chip", "queue": 3055, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Round": 0},
    "fragment": [
        "// A splinter with a bright and a dark half. With _Round 1, it has the shape of a leaf.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 2.0;",
        "    float splinter = min((1.0 + place.y) * 0.35, (1.0 - place.y) * 0.85);",
        "    float width = mix(splinter, 0.42 * cos(place.y * 1.5707963), _Round);",
        "    float soft = fwidth(place.x) + 0.01;",
        "    float light = place.x > 0.0 ? 1.0 : 0.72;",
        "    return vec4(tint.rgb * light, min(tint.a * 3.0, 1.0) * smoothstep(0.0, soft, width - abs(place.x)));",
        "}"]
}
