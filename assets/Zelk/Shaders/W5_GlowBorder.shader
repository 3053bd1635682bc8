// A gleaming frame: a fine line, and light that fades inwards.
shader "ZELK/W5/GlowBorder"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
color _GlowColor 0.98 0.78 0.4 1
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
    vec2 pixel = max(fwidth(part), vec2(0.00001)), inside = min(part, 1.0 - part) / pixel;
    float away = min(inside.x, inside.y) * 1080.0 * _ScreenSize.w;    // units of a screen 1080 high
    float turn = atan(part.y - 0.5, part.x - 0.5);
    float gleam = 0.75 + 0.25 * sin(turn * 2.0 - _Time.y * 1.6);
    float line = 1.0 - smoothstep(1.0, 2.0, away);
    color = canvasPaint(_GlowColor.rgb, (line * 0.9 + exp(-away * 0.22) * 0.4) * gleam);
}
