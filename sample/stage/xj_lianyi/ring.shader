{
    "name": "Stage/Ring", "queue": 2950, "blend": "add", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "vec4 shade() {",
        "    float radius = length(uv - 0.5) * 2.0;",
        "    float ringOpacity = smoothstep(0.8, 0.93, radius) * (1.0 - smoothstep(0.93, 1.0, radius));",
        "    return vec4(0.85, 0.66, 0.62, ringOpacity * 0.4);",
        "}"]
}
