// A picture that glows from below, the more the larger the amount.
shader "ZELK/W5/ButtonGlow"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
color _GlowColor 0.95 0.7 0.32 1
float _Amount 0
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
    vec2 side = vec2(part.x - 0.5, part.y);
    float light = exp(-side.x * side.x * 5.0 - side.y * 2.2) + 0.25;
    color = canvasColor(texture(_MainTex, uv), tint);
    color.rgb += _GlowColor.rgb * (light * _Amount * 0.55 * color.a);
}
