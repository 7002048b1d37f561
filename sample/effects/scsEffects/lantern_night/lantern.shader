{
    "name": "Lantern night/Lantern", "queue": 3010, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "// A paper lantern with a flame in its lower half, and the glow around it.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 4.0;",
        "    float width = 0.5 + 0.12 * place.y, soft = fwidth(place.x) + 0.02;",
        "    float far = max(abs(place.x) - width, abs(place.y) - 0.68);",
        "    float paper = 1.0 - smoothstep(0.0, soft, far + 0.12 * smoothstep(0.3, 0.6, abs(place.x)));",
        "    float flame = exp(-2.2 * length(place - vec2(0.0, -0.45)));",
        "    float glow = 0.5 * pow(max(1.0 - length(place) * 0.5, 0.0), 2.0);",
        "    vec3 colour = mix(vec3(0.95, 0.45, 0.2), vec3(1.0, 0.9, 0.6), flame);",
        "    return vec4(mix(vec3(1.0, 0.6, 0.25), colour, paper), min(tint.a * 4.0, 1.0) * max(paper, glow));",
        "}"]
}
