// Covers a picture with a colour, in its own shape.
shader "ZELK/W5/Flash"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
color _FlashColor 1 0.9 0.62 1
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
void main() { color = canvasPaint(_FlashColor.rgb, shape() * _FlashColor.a * _Amount); }
