{
    "name": "RoleShader_Hide", "queue": 2000, "blend": "none", "repeats": true,
    "properties": {"_MainTex": "texture", "_Color": [1, 1, 1, 1], "_Opacity": 1},
    "fragment": [
        "// The light on a figure at dusk: a low warm sun from the right, the sky from above, and lanterns from below.",
        "// In a scene with a sun, the light of the scene counts more, but the figure never becomes much darker.",
        "vec3 lightOnFigure(vec3 normal) {",
        "    float skyFraction = 0.5 + 0.5 * normal.y;",
        "    float sunIntensity = max(dot(normal, normalize(vec3(0.75, 0.45, -0.55))), 0.0);",
        "    vec3 duskLight = mix(vec3(0.40, 0.34, 0.42), vec3(0.62, 0.72, 0.98), skyFraction) +",
        "        vec3(0.75, 0.56, 0.34) * sunIntensity;",
        "    if (!hasSun()) return duskLight;",
        "    vec3 sceneLight = lightOn(normal) * mix(vec3(0.95, 0.88, 0.95), vec3(1.3), skyFraction);",
        "    return max(duskLight * 0.85, mix(duskLight, sceneLight, 0.7));",
        "}",
        "",
        "// For the player's own role. When it fades out, it loses single pixels, so that it still has a shadow.",
        "vec4 shade() {",
        "    float opacity = _Color.a * _Opacity;",
        "    float ditherThreshold = fract(dot(floor(gl_FragCoord.xy), vec2(0.75, 0.375)) + 0.0625);",
        "    if (ditherThreshold >= opacity) discard;",
        "    return vec4(sampled(_MainTex, uv).rgb * tint.rgb * _Color.rgb * lightOnFigure(surfaceNormal()), 1.0);",
        "}"]
}
