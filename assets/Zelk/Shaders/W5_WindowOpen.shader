// The gleam that crosses a window as it opens. Whoever shows it moves the texture's rectangle.
shader "ZELK/W5/WindowOpen"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
color _GlowColor 1 0.86 0.58 1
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
    float away = (part.x + (part.y - 0.5) * 0.35) / 0.34;
    float light = exp(-away * away * 6.0) + 0.6 * exp(-away * away * 90.0);
    color = canvasLight(_GlowColor.rgb * light * 0.22);
}
