{
    "name": "Effect/Slash", "queue": 3060, "blend": "alpha", "showsBacks": true, "writesDepth": false, "testsDepth": false,
    "fragment": [
        "// The trail of a blade that moves from the left over the top to the right. tint.a is the part of its",
        "// lifetime that is left.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 2.0;",
        "    float age = 1.0 - tint.a, radius = length(position);",
        "    float trailPosition = atan(position.x, position.y) / 2.1;",
        "    float headPosition = mix(-1.0, 1.2, smoothstep(0.0, 0.35, age)),",
        "        tailPosition = mix(-1.5, 1.0, smoothstep(0.1, 1.0, age));",
        "    float trailStrength = smoothstep(tailPosition, tailPosition + 0.7, trailPosition) *",
        "        (1.0 - smoothstep(headPosition - 0.15, headPosition, trailPosition));",
        "    float bladeWidth = 0.5 * trailStrength * max(1.0 - trailPosition * trailPosition, 0.0);",
        "    float widthFraction = (radius - 0.95 + bladeWidth) / max(bladeWidth, 0.001);",
        "    float bladeOpacity = smoothstep(0.0, 0.25, widthFraction) * (1.0 - smoothstep(0.93, 0.96, radius)) *",
        "        smoothstep(0.0, 0.03, bladeWidth);",
        "    return vec4(mix(tint.rgb, vec3(1.0), smoothstep(0.35, 0.8, widthFraction)), bladeOpacity);",
        "}"]
}
