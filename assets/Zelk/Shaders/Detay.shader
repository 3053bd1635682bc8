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
vector _DetailReach 0 0 0 10000    // from the terrain: the camera, and how far from it they are drawn
float _ZelkA2C 0

common
varying vec3 place;
varying vec2 uv;
varying vec3 tint;

pass Forward
cull Off
alphaToMask On

vertex
include Tufts

fragment
include Lighting
include Fog
void main()
{
    vec4 base = texture(_BaseMap, uv);
    // Small mip levels are thin: blades would fade away with the distance.
    float level = max(log2(length(fwidth(uv * vec2(textureSize(_BaseMap, 0))))), 0.0);
    float cover = (base.a * (1.0 + 0.06 * level) - _Cutoff) / max(fwidth(base.a), 0.0001) + 0.5;
    if (cover < (_ZelkA2C > 0.5 ? 0.01 : 0.5))
        discard;
    Surface s;
    s.albedo = base.rgb * tint * (0.82 + 0.3 * uv.y);    // darker between the roots
    s.normal = vec3(0.0, 1.0, 0.0);
    s.metallic = 0.0;
    s.smoothness = 0.0;
    s.emission = vec3(0.0);
    color = vec4(withFog(litColor(s, place), place), _ZelkA2C > 0.5 ? min(cover, 1.0) : 1.0);
}

pass ShadowCaster
cull Off
colors Off

vertex
include Tufts

fragment
void main()
{
    if (texture(_BaseMap, uv).a < 0.7)    // blades let much of the light through
        discard;
    color = vec4(1.0);
}
