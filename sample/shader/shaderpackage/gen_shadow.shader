{
    "name": "genShadow", "queue": 2000, "blend": "none", "showsBacks": true,
    "fragment": ["vec4 shade() { return vec4(0.0, 0.0, 0.0, 1.0); }"]
}
