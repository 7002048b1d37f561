{
    "name": "Stage/Ring", "queue": 2950, "blend": "add", "showsBacks": true, "writesDepth": false,
    "fragment": [
        "vec4 shade() {",
        "    float far = length(uv - 0.5) * 2.0;",
        "    float ring = smoothstep(0.8, 0.93, far) * (1.0 - smoothstep(0.93, 1.0, far));",
        "    return vec4(0.85, 0.66, 0.62, ring * 0.4);",
        "}"]
}
