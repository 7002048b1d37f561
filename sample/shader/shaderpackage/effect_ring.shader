{
    "name": "Effect/Ring", "queue": 2990, "blend": "alpha", "showsBacks": true, "writesDepth": false,
    "properties": {"_Color": [1, 1, 1, 1], "_Points": 3, "_Gap": 0.3, "_Glow": 0.35},
    "fragment": [
        "// A circle of _Points arcs with an arrowhead in each gap, and a glow on the ground.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 2.0;",
        "    float far = length(place), soft = fwidth(far) + 0.004;",
        "    float part = abs(fract(atan(place.y, place.x) * _Points / 6.2831853) - 0.5) * 2.0;",
        "    float arc = smoothstep(0.05 + soft, 0.05, abs(far - 0.86));",
        "    if (_Gap > 0.0) arc *= smoothstep(1.0 - _Gap + 0.02, 1.0 - _Gap, part);",
        "    float across = (1.0 - part) * 3.1415927 / max(_Points, 1.0) * far;",
        "    float head = smoothstep(soft, -soft, max(across - (far - 0.6) * 0.45, far - 0.94)) * step(0.001, _Gap);",
        "    float light = _Glow * smoothstep(0.2, 0.9, far) * smoothstep(1.0, 0.86, far);",
        "    vec3 colour = mix(_Color.rgb, vec3(1.0), 0.25 * max(arc, head));",
        "    return vec4(colour, _Color.a * max(max(arc, head), light));",
        "}"]
}
