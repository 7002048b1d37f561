{
    "name": "Effect/Burst", "queue": 3070, "blend": "alpha", "showsBacks": true, "writesDepth": false, "testsDepth": false,
    "properties": {"_Points": 9},
    "fragment": [
        "// A star that is shown at a hit, and opens from the middle. tint.a is the part of its lifetime that is left.",
        "vec4 shade() {",
        "    vec2 place = (uv - 0.5) * 2.0;",
        "    float age = 1.0 - tint.a, around = atan(place.y, place.x);",
        "    float spike = pow(abs(cos(around * _Points * 0.5)), 5.0);",
        "    float reach = mix(0.3, 0.78 + 0.2 * sin(around * 3.0 + 1.3), spike);",
        "    float far = length(place) / reach, hole = age * age * 1.1;",
        "    float star = (1.0 - smoothstep(0.9, 1.0, far)) * smoothstep(hole - 0.15, hole, far);",
        "    return vec4(mix(vec3(1.0), tint.rgb, smoothstep(0.35, 0.85, far)), star);",
        "}"]
}
