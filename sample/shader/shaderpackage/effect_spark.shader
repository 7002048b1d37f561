{
    "name": "Effect/Spark", "queue": 3100, "blend": "add", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "vec4 shade() {",
        "    float radialFalloff = max(1.0 - length(uv - 0.5) * 2.0, 0.0);",
        "    return vec4(tint.rgb, tint.a * radialFalloff * radialFalloff * (0.5 + radialFalloff));",
        "}"]
}
