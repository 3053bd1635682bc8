// Particles and the other things of effects: unlit, blended. _DstBlend 1 adds light, 10 covers.
shader "ZELK/Parcacik"
queue 3000
tag RenderType Transparent

texture _BaseMap white
color _BaseColor 1 1 1 1
float _Parlaklik 1
float _SrcBlend 5
float _DstBlend 1
float _SrcBlendAlpha 0
float _DstBlendAlpha 1
float _ZTest 4
float _Cull 0

pass Unlit
blend _SrcBlend _DstBlend _SrcBlendAlpha _DstBlendAlpha
test _ZTest
write Off
cull _Cull

common
varying vec4 tint;
varying vec2 uv;
varying vec3 place;

vertex
void main()
{
    tint = aColor * _BaseColor;
    uv = aUv * _BaseMap_ST.xy + _BaseMap_ST.zw;
    place = fromCamera();
    gl_Position = clipPosition(place);
}

fragment
include Fog
void main()
{
    color = texture(_BaseMap, uv) * tint;
    color.rgb *= _Parlaklik;
    vec3 air = withFog(color.rgb, place);
    color.rgb = _DstBlend < 1.5 ? max(air - withFog(vec3(0.0), place), 0.0) : air;    // light is only dimmed
}
