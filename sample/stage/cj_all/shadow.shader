{
    "name": "Stage/Shadow", "queue": 2500, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "vec4 shade() {",
        "    float radialFalloff = smoothstep(1.0, 0.2, length(uv - 0.5) * 2.0);",
        "    return vec4(0.07, 0.07, 0.16, radialFalloff * 0.6);",
        "}"]
}
