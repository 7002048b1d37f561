{
    "name": "Effect/Wave", "queue": 3040, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Width": 0.45, "_Fill": 0},
    "fragment": [
        "// A ring with a sharp outer edge, which becomes thinner while it fades. _Fill is the opacity of its middle.",
        "vec4 shade() {",
        "    float far = length(uv - 0.5) * 2.0;",
        "    float inner = 0.95 - _Width * (0.35 + 0.65 * tint.a);",
        "    float whole = 1.0 - smoothstep(0.95, 1.0, far);",
        "    float ring = smoothstep(inner, 0.95, far) * whole;",
        "    return vec4(mix(tint.rgb, vec3(1.0), 0.35 * ring * ring * ring), tint.a * max(ring, _Fill * whole));",
        "}"]
}
