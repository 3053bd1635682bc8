// What canvases draw with unless a graphic has a material of its own.
shader "ZELK/UI"
queue 3000
tag RenderType Transparent

texture _MainTex white
color _Color 1 1 1 1
float _ZTest 4

pass Unlit
blend One OneMinusSrcAlpha
test _ZTest
write Off
cull Off

common
varying vec4 tint;
varying vec2 uv;

vertex
void main()
{
    tint = aColor * _Color;
    uv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = clipPosition(fromCamera());
}

fragment
void main() { color = canvasColor(texture(_MainTex, uv), tint); }
