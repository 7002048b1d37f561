{
    "name": "Lantern night/Floor", "queue": 2100, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "// Dark water that reflects the light of the lanterns. Far away, it becomes as dark as the night.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 40.0;",
        "    float centreDistance = length(position), angle = atan(position.y, position.x);",
        "    vec3 colour = mix(vec3(0.24, 0.18, 0.28), vec3(0.08, 0.08, 0.18), smoothstep(1.0, 13.0, centreDistance));",
        "    colour += vec3(0.36, 0.18, 0.06) * exp(-centreDistance * 0.3);",
        "    float lineWidth = fwidth(centreDistance) + 0.03;",
        "    float rings = 1.0 - smoothstep(0.0, lineWidth, abs(centreDistance - 3.2));",
        "    rings += 1.0 - smoothstep(0.0, lineWidth, abs(centreDistance - 3.8 - 0.5 * abs(sin(angle * 6.0))));",
        "    rings += 1.0 - smoothstep(0.0, lineWidth, abs(centreDistance - 7.2));",
        "    colour += vec3(0.4, 0.24, 0.1) * min(rings, 1.0);",
        "    return vec4(fogged(colour), 0.95 * (1.0 - smoothstep(7.0, 19.0, centreDistance)));",
        "}"]
}
