{
    "name": "Effect/Smoke", "queue": 3050, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "// A round cloud of smoke with an uneven edge, brighter at the top.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 2.0;",
        "    float angle = atan(position.y, position.x);",
        "    float edgeRadius = 0.82 + 0.1 * sin(angle * 3.0 + 1.0) + 0.06 * sin(angle * 5.0);",
        "    float density = smoothstep(edgeRadius, 0.0, length(position));",
        "    return vec4(fogged(tint.rgb * (1.0 + 0.15 * position.y)), tint.a * density);",
        "}"]
}
