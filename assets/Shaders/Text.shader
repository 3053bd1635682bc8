// Texts in the world: what they draw has a distance field, or is plain.
shader "ZELK/Text"
queue 3000
tag RenderType Transparent

texture _Glyphs black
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
varying vec2 look;

vertex
void main()
{
    tint = aColor * _Color;
    uv = aUv;
    look = aUv2;
    gl_Position = clipPosition(fromCamera());
}

fragment
include Glyphs
void main()
{
    color = tint;
    if (look.x > 0.0)
        color.a *= glyphCoverage(uv, look);
}
