{
    "name": "Transparent_Gray", "queue": 3000, "blend": "alpha", "writesDepth": false,
    "properties": {"_MainTex": "texture", "_Color": [1, 1, 1, 1]},
    "fragment": [
        "vec4 shade() {",
        "    vec4 colour = sampled(_MainTex, uv) * tint * _Color;",
        "    return vec4(vec3(dot(colour.rgb, vec3(0.299, 0.587, 0.114))), colour.a);",
        "}"]
}
