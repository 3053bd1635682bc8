// What canvases draw with unless a graphic has a material of its own.
shader "ZELK/UI"
queue 3000
tag RenderType Transparent

texture _MainTex white
texture _Glyphs black
color _Color 1 1 1 1
float _ZTest 4

pass Unlit
blend One OneMinusSrcAlpha
test _ZTest
write Off
cull Off

common
varying vec4 tint;
varying vec2 uv;
varying vec2 look;    // x: above 0 a glyph, 0 the picture, below 0 plain colour

vertex
void main()
{
    tint = aColor * _Color;
    uv = aUv2.x > 0.001 ? aUv : aUv * _MainTex_ST.xy + _MainTex_ST.zw;
    look = aUv2;
    gl_Position = clipPosition(fromCamera());
}

fragment
include Glyphs
include Picture

void main()
{
    vec4 picture = shownPicture(uv, abs(look.x) < 0.001);
    float glyph = glyphCoverage(uv, look);
    color = canvasColor(look.x > 0.001 ? vec4(1.0, 1.0, 1.0, glyph) : look.x < -0.001 ? vec4(1.0) : picture, tint);
}
