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
float _Pictures 1          // side by side in the texture: the first is the usual one, the others stand in patches
float _DetailDistance 80    // from the terrain
float _ZelkA2C 0

pass Forward
cull Off
alphaToMask On

vertex
varying vec3 place;
varying vec2 uv;
varying vec3 tint;
void main()
{
    place = fromCamera();
    vec3 own = worldDirection(aPosition), root = place - own, at = worldPosition(root);
    float away = length(root.xz) / _DetailDistance;

    // Far away few stand for many, so they are wider; at the very end they sink into the ground.
    own.xz *= 1.0 + 1.2 * smoothstep(0.15, 0.8, away);
    own.y *= 1.0 - smoothstep(0.75, 1.0, away);
    float gust = sin(_Time.x * 1.1 + at.x * 0.21 + at.z * 0.13 + 1.5 * sin(at.z * 0.17));
    vec2 wind = vec2(gust + 0.4 * sin(_Time.x * 2.9 + at.z * 2.0), 0.5 * sin(_Time.x * 1.7 + at.x * 1.4));
    place = root + own;
    place.xz += wind * _Sway * aUv.y * aUv.y;

    // Its turn is as good as a die, and unlike its place it is exact wherever the camera stands.
    float die = fract(abs(worldDirection(vec3(1.0, 0.0, 0.0)).x) * 97.0);
    float bed = sin(at.x * 0.23 + 2.0 * sin(at.z * 0.11)) * sin(at.z * 0.19 + 1.0);
    float picture = die < 0.02 + 0.5 * smoothstep(0.45, 1.0, abs(bed)) ? 1.0 + mod(floor(die * 12.0) + step(0.0, bed), max(_Pictures - 1.0, 1.0)) : 0.0;
    float dry = 0.5 + 0.25 * (sin(at.x * _NoiseSpread + 1.7 * sin(at.z * _NoiseSpread * 0.6)) + sin(at.z * _NoiseSpread * 1.3));
    tint = mix(_HealthyColor.rgb, _DryColor.rgb, dry) * _BaseColor.rgb * aColor.rgb * (1.0 + 0.05 * gust * aUv.y);
    uv = vec2((aUv.x + min(picture, _Pictures - 1.0)) / _Pictures, aUv.y * 0.98);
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
    // Small mip levels are thin: blades would fade away with the distance.
    float level = max(log2(length(fwidth(uv * vec2(textureSize(_BaseMap, 0))))), 0.0);
    float cover = (base.a * (1.0 + 0.06 * level) - _Cutoff) / max(fwidth(base.a), 0.0001) + 0.5;
    if (cover < (_ZelkA2C > 0.5 ? 0.01 : 0.5))
        discard;
    Surface s;
    s.albedo = base.rgb * tint * (0.88 + 0.26 * uv.y);    // darker between the roots
    s.normal = vec3(0.0, 1.0, 0.0);
    s.metallic = 0.0;
    s.smoothness = 0.0;
    s.emission = vec3(0.0);
    color = vec4(withFog(litColor(s, place), place), _ZelkA2C > 0.5 ? min(cover, 1.0) : 1.0);
}
