{
    "name": "Figure", "queue": 2000, "blend": "none",
    "properties": {"_Color": [1, 1, 1, 1], "_Glow": 0},
    "fragment": [
        "// Flat faces in the light of dusk: a low warm sun from the right, the sky from above, lanterns from below.",
        "vec4 shade() {",
        "    vec3 normal = normalize(cross(dFdy(worldPosition), dFdx(worldPosition)));",
        "    float sun = max(dot(normal, normalize(vec3(0.75, 0.45, -0.55))), 0.0);",
        "    float sky = 0.5 + 0.5 * normal.y;",
        "    vec3 light = mix(vec3(0.40, 0.34, 0.42), vec3(0.62, 0.72, 0.98), sky) + vec3(0.75, 0.56, 0.34) * sun;",
        "    return vec4(tint.rgb * _Color.rgb * mix(light, vec3(1.0), _Glow), 1.0);",
        "}"]
}
