{
    "name": "Effect/Ring", "queue": 2990, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Color": [1, 1, 1, 1], "_Points": 3, "_Gap": 0.3, "_Glow": 0.35},
    "fragment": [
        "// A circle of _Points arcs with an arrowhead in each gap, and a glow on the ground.",
        "vec4 shade() {",
        "    vec2 position = (uv - 0.5) * 2.0;",
        "    float radius = length(position), edgeWidth = fwidth(radius) + 0.004;",
        "    float arcPosition = abs(fract(atan(position.y, position.x) * _Points / 6.2831853) - 0.5) * 2.0;",
        "    float arcOpacity = smoothstep(0.05 + edgeWidth, 0.05, abs(radius - 0.86));",
        "    if (_Gap > 0.0) arcOpacity *= smoothstep(1.0 - _Gap + 0.02, 1.0 - _Gap, arcPosition);",
        "    float distanceFromGapMiddle = (1.0 - arcPosition) * 3.1415927 / max(_Points, 1.0) * radius;",
        "    float arrowheadOpacity = smoothstep(edgeWidth, -edgeWidth,",
        "        max(distanceFromGapMiddle - (radius - 0.6) * 0.45, radius - 0.94)) * step(0.001, _Gap);",
        "    float glowOpacity = _Glow * smoothstep(0.2, 0.9, radius) * smoothstep(1.0, 0.86, radius);",
        "    vec3 colour = mix(_Color.rgb, vec3(1.0), 0.25 * max(arcOpacity, arrowheadOpacity));",
        "    return vec4(colour, _Color.a * max(max(arcOpacity, arrowheadOpacity), glowOpacity));",
        "}"]
}
