// Grass and other small plants on the ground: they sway at their tips and are lit as the ground is.
shader "ZELK/Detay"
queue 2450
tag RenderType TransparentCutout

texture _BaseMap white
color _BaseColor 1 1 1 1
float _Cutoff 0.4
float _Sway 0.12
color _HealthyColor 1 1 1 1
color _DryColor 1 1 1 1
float _NoiseSpread 0.1

pass Forward
cull Off

vertex
varying vec3 place;
varying vec2 uv;
varying vec3 tint;
void main()
{
    place = fromCamera();
    vec3 at = worldPosition(place);
    vec2 wind = vec2(sin(_Time.x * 1.7 + at.x * 0.35 + at.z * 0.2), sin(_Time.x * 1.3 + at.z * 0.4));
    place.xz += wind * _Sway * aUv.y * aUv.y;
    float dry = 0.5 + 0.25 * (sin(at.x * _NoiseSpread + 1.7 * sin(at.z * _NoiseSpread * 0.6)) + sin(at.z * _NoiseSpread * 1.3));
    tint = mix(_HealthyColor.rgb, _DryColor.rgb, dry) * _BaseColor.rgb * aColor.rgb;
    uv = aUv;
    gl_Position = clipPosition(place);
}

fragment
include Lighting
include Fog
varying vec3 place;
varying vec2 uv;
varying vec3 tint;
void main()
{
    vec4 base = texture(_BaseMap, uv);
    if (base.a < _Cutoff)
        discard;
    Surface s;
    s.albedo = base.rgb * tint * (0.84 + 0.26 * uv.y);    // darker between the roots
    s.normal = vec3(0.0, 1.0, 0.0);
    s.metallic = 0.0;
    s.smoothness = 0.0;
    s.emission = vec3(0.0);
    color = vec4(withFog(litColor(s, place), place), 1.0);
}
