// What lies on the ground: leaves, puddles, cracks. Its meshes follow the ground a little above it.
shader "ZELK/Cikartma"
queue 2460    // over the ground, below all that is transparent
tag RenderType Transparent

texture _BaseMap white
texture _BumpMap normal
float _BumpScale 1
float _Smoothness 0.1
float _Alfa 1
float _Islak 0    // wet: darker, and it shines

pass Forward
blend SrcAlpha OneMinusSrcAlpha One OneMinusSrcAlpha
write Off

vertex
varying vec3 place;
varying vec3 normal;
varying vec2 uv;
varying vec4 tint;
void main()
{
    place = fromCamera();
    normal = worldNormal();
    uv = aUv;
    tint = aColor;
    gl_Position = clipPosition(place);
}

fragment
include Lighting
include Fog
varying vec3 place;
varying vec3 normal;
varying vec2 uv;
varying vec4 tint;
void main()
{
    vec4 base = texture(_BaseMap, uv) * tint;
    Surface s;
    s.albedo = base.rgb * (1.0 - 0.45 * _Islak);
    s.normal = bumped(normalize(normal), vec4(1.0, 0.0, 0.0, 1.0), texture(_BumpMap, uv).xyz, _BumpScale * (1.0 - 0.8 * _Islak));
    s.metallic = 0.0;
    s.smoothness = mix(_Smoothness, 0.92, _Islak);
    s.emission = vec3(0.0);
    float grazing = 1.0 - clamp(dot(-normalize(place), s.normal), 0.0, 1.0);
    vec3 lit = mix(litColor(s, place), sqrt(_AmbientSky.rgb) * 1.1, _Islak * (0.3 + 0.6 * grazing * grazing));    // puddles show the sky
    color = vec4(withFog(lit, place), base.a * _Alfa);
}
