{
    "name": "Effect/Glow", "queue": 3045, "blend": "add", "showsBacks": true, "writesDepth": false, "testsDepth": false,
    "fragment": [
        "// Light in the air, which neither the ground nor a body cuts off.",
        "vec4 shade() {",
        "    float near = max(1.0 - length(uv - 0.5) * 2.0, 0.0);",
        "    return vec4(tint.rgb, tint.a * near * near);",
        "}"]
}
