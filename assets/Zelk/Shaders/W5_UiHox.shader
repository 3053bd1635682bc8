// The picture of a filmed effect: what covers is multiplied by its alpha already, light that is only added has none.
shader "ZELK/W5/UiHox"
queue 3000
tag RenderType Transparent

texture _MainTex clear
vector _Piece 0 0 1 1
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
void main()
{
    vec4 film = texture(_MainTex, uv);
    bool filmed = all(greaterThanEqual(uv, vec2(0.0))) && all(lessThanEqual(uv, vec2(1.0)));
    color = filmed ? vec4(film.rgb * tint.rgb, film.a) * (tint.a * canvasClip()) : vec4(0.0);
}
