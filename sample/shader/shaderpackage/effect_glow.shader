{
    "name": "Effect/Glow", "queue": 3045, "blend": "add", "showsBacks": true, "writesDepth": false, "testsDepth": false,
    "fragment": [
        "// A glow in the air. Neither the ground nor an actor covers a part of it.",
        "vec4 shade() {",
        "    float radialFalloff = max(1.0 - length(uv - 0.5) * 2.0, 0.0);",
        "    return vec4(tint.rgb, tint.a * radialFalloff * radialFalloff);",
        "}"]
}
