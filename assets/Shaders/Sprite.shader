// Pictures, lines and marks in the world: unlit, blended, seen from both sides.
shader "ZELK/Sprite"
queue 3000
tag RenderType Transparent

texture _MainTex white
color _Color 1 1 1 1
float _ZTest 4

pass Unlit
blend SrcAlpha OneMinusSrcAlpha One OneMinusSrcAlpha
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
    uv = aUv;
    gl_Position = clipPosition(fromCamera());
}

fragment
void main() { color = texture(_MainTex, uv) * tint; }
