// Effects over pictures: light is added to what lies below, paint covers it. Both keep to the shape of the picture.
vec4 canvasLight(vec3 light) { return vec4(light * tint.rgb * tint.a, 0.0) * canvasClip(); }
vec4 canvasPaint(vec3 paint, float cover) { return vec4(paint * tint.rgb, 1.0) * (clamp(cover, 0.0, 1.0) * tint.a * canvasClip()); }
float shape() { return texture(_MainTex, uv).a; }

// Soft clouds between 0 and 1.
float _speck(vec2 at) { return fract(sin(dot(at, vec2(12.9898, 78.233))) * 43758.5453); }
float _cloud(vec2 at)
{
    vec2 cell = floor(at), f = fract(at);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(_speck(cell), _speck(cell + vec2(1.0, 0.0)), f.x),
               mix(_speck(cell + vec2(0.0, 1.0)), _speck(cell + vec2(1.0, 1.0)), f.x), f.y);
}
float clouds(vec2 at) { return _cloud(at) * 0.55 + _cloud(at * 2.1 + 17.0) * 0.3 + _cloud(at * 4.3 + 5.0) * 0.15; }

// A slanted band of light around `middle`, of this width; both are shares of the picture.
float band(float middle, float width)
{
    float away = abs(part.x - middle + (part.y - 0.5) * 0.12) / max(width * 0.5, 0.001);
    float light = max(1.0 - away, 0.0);
    return light * light * (3.0 - 2.0 * light);
}
