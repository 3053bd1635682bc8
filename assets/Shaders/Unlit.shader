// A colour and a picture, whatever the light.
shader "ZELK/Unlit"

texture _BaseMap white
color _BaseColor 1 1 1 1
float _SrcBlend 1
float _DstBlend 0
float _SrcBlendAlpha 1
float _DstBlendAlpha 0
float _ZWrite 1
float _ZTest 4
float _Cull 2

pass Unlit
blend _SrcBlend _DstBlend _SrcBlendAlpha _DstBlendAlpha
test _ZTest
write _ZWrite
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
    color.rgb = withFog(color.rgb, place);
}
