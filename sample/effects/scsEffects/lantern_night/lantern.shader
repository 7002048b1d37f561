{
    "name": "Lantern night/Lantern", "queue": 3010, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "// A paper lantern with a flame in its lower half, and the glow around it.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 4.0;",
        "    float halfWidth = 0.5 + 0.12 * position.y, edgeWidth = fwidth(position.x) + 0.02;",
        "    float distanceOutside = max(abs(position.x) - halfWidth, abs(position.y) - 0.68);",
        "    float paperOpacity =",
        "        1.0 - smoothstep(0.0, edgeWidth, distanceOutside + 0.12 * smoothstep(0.3, 0.6, abs(position.x)));",
        "    float flameBrightness = exp(-2.2 * length(position - vec2(0.0, -0.45)));",
        "    float glowOpacity = 0.5 * pow(max(1.0 - length(position) * 0.5, 0.0), 2.0);",
        "    vec3 colour = mix(vec3(0.95, 0.45, 0.2), vec3(1.0, 0.9, 0.6), flameBrightness);",
        "    return vec4(mix(vec3(1.0, 0.6, 0.25), colour, paperOpacity),",
        "        min(tint.a * 4.0, 1.0) * max(paperOpacity, glowOpacity));",
        "}"]
}
