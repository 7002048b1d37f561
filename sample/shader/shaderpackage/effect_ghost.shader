{
    "name": "Effect/Ghost", "queue": 3000, "blend": "alpha", "writesDepth": false,
    "properties": {"_Color": [1, 1, 1, 1], "_Opacity": 1},
    "fragment": [
        "// A bright copy of an actor, at a position where he was a moment ago. It is brightest along its outline.",
        "vec4 shade() {",
        "    float outlineStrength = 1.0 - abs(dot(surfaceNormal(), towardsEye()));",
        "    return vec4(_Color.rgb, _Color.a * _Opacity * mix(0.35, 1.0, outlineStrength * outlineStrength));",
        "}"]
}
