{
    "name": "Effect/Smoke", "queue": 3050, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "// A round cloud of smoke with an uneven edge, brighter at the top.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 2.0;",
        "    float around = atan(place.y, place.x);",
        "    float edge = 0.82 + 0.1 * sin(around * 3.0 + 1.0) + 0.06 * sin(around * 5.0);",
        "    float near = smoothstep(edge, 0.0, length(place));",
        "    return vec4(fogged(tint.rgb * (1.0 + 0.15 * place.y)), tint.a * near);",
        "}"]
}
