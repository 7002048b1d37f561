{
    "name": "Effect/Slash", "queue": 3060, "blend": "alpha", "showsBacks": true, "writesDepth": false, "testsDepth": false,
    "fragment": [
        "// The trail of a blade that moves from the left over the top to the right. tint.a is the part of its",
        "// lifetime that is left.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 2.0;",
        "    float age = 1.0 - tint.a, far = length(place);",
        "    float along = atan(place.x, place.y) / 2.1;",
        "    float head = mix(-1.0, 1.2, smoothstep(0.0, 0.35, age)), tail = mix(-1.5, 1.0, smoothstep(0.1, 1.0, age));",
        "    float body = smoothstep(tail, tail + 0.7, along) * (1.0 - smoothstep(head - 0.15, head, along));",
        "    float width = 0.5 * body * max(1.0 - along * along, 0.0);",
        "    float inside = (far - 0.95 + width) / max(width, 0.001);",
        "    float blade = smoothstep(0.0, 0.25, inside) * (1.0 - smoothstep(0.93, 0.96, far)) * smoothstep(0.0, 0.03, width);",
        "    return vec4(mix(tint.rgb, vec3(1.0), smoothstep(0.35, 0.8, inside)), blade);",
        "}"]
}
