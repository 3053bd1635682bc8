// Light that drifts slowly through the filled part of a bar.
shader "ZELK/W5/BarFlow"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
color _FlowColor 1 1 1 1
float _Intensity 0.05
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
    vec2 at = vec2(part.x * 9.0 - _Time.y * 0.35, part.y * 1.6 + _Time.y * 0.08);
    float light = smoothstep(0.35, 0.8, clouds(at)) * 3.0 * _Intensity;
    color = canvasLight(_FlowColor.rgb * light * shape());
}
