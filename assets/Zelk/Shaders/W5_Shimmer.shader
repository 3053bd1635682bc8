// A gleam that passes over a picture again and again.
shader "ZELK/W5/Shimmer"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
float _Speed 0.35
float _Width 0.3
float _Intensity 0.35
float _Phase 0
float _ZTest 4

pass Unlit
blend One OneMinusSrcAlpha
test _ZTest
write Off
cull Off

common
varying vec4 tint;
varying vec2 uv;
varying vec2 part;

vertex
include CanvasVertex

fragment
include CanvasEffect
void main()
{
    float way = fract(_Time.y * _Speed + _Phase) * (1.2 + 2.0 * _Width) - _Width - 0.1;
    color = canvasLight(vec3(band(way, _Width) * _Intensity * shape()));
}
