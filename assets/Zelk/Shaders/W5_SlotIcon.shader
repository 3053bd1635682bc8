// An icon that tells whether it can be used: brightness, saturation and glow first, then two colours over it.
shader "ZELK/W5/SlotIcon"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
vector _Ton 1 1 0 0    // gain, saturation, glow
vector _Alt 0 0 0 0    // a colour and how much of it
vector _Pus 0 0 0 0    // likewise, above that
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
include Picture
void main()
{
    vec4 icon = shownPicture(uv, true);
    float whole = mix(1.0, icon.a, _canvasLook.z);    // white, as this texture stores it
    vec3 ink = icon.rgb;
    ink = mix(vec3(dot(ink, vec3(0.299, 0.587, 0.114))), ink, _Ton.y) * _Ton.x;
    ink += _Ton.z * ink * (1.0 - ink / max(whole, 0.001));
    ink = mix(ink, _Alt.rgb * whole, clamp(_Alt.a, 0.0, 1.0));
    ink = mix(ink, _Pus.rgb * whole, clamp(_Pus.a, 0.0, 1.0));
    color = canvasColor(vec4(min(ink, vec3(whole)), icon.a), tint);
}
