// A warning that comes and goes.
shader "ZELK/W5/Pulse"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
color _PulseColor 1 0.25 0.16 1
float _Intensity 0.1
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
    float beat = 0.55 + 0.45 * sin(_Time.y * 6.0);
    color = canvasPaint(_PulseColor.rgb, shape() * _PulseColor.a * _Intensity * beat);
}
