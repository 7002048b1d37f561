{
    "name": "Effect/Wave", "queue": 3040, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Width": 0.45, "_Fill": 0},
    "fragment": [
        "// A ring with a sharp outer edge, which becomes thinner while it fades. _Fill is the opacity of its middle.",
        "vec4 shade() {",
        "    float radius = length(uv - 0.5) * 2.0;",
        "    float innerRadius = 0.95 - _Width * (0.35 + 0.65 * tint.a);",
        "    float discOpacity = 1.0 - smoothstep(0.95, 1.0, radius);",
        "    float ringOpacity = smoothstep(innerRadius, 0.95, radius) * discOpacity;",
        "    return vec4(mix(tint.rgb, vec3(1.0), 0.35 * ringOpacity * ringOpacity * ringOpacity),",
        "        tint.a * max(ringOpacity, _Fill * discOpacity));",
        "}"]
}
