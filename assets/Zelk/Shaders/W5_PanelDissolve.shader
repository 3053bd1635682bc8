// A picture that forms out of glowing specks: nothing of it at 1, all at 0.
shader "ZELK/W5/PanelDissolve"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1    // of the texture: x, y, width, height
float _Progress 0
float _EdgeWidth 0.06
color _EdgeColor 0.95 0.7 0.34 1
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
include CanvasEffect
void main()
{
    vec4 picture = shownPicture(uv, true);
    float cloud = clouds(gl_FragCoord.xy * _ScreenSize.w * 26.0);    // as large on every screen
    cloud = clamp((cloud - 0.15) / 0.7, 0.0, 1.0);
    float gone = _Progress * (1.0 + 2.0 * _EdgeWidth) - _EdgeWidth;
    float seen = smoothstep(gone - 0.02, gone + 0.02, cloud);
    float edge = (1.0 - smoothstep(gone, gone + _EdgeWidth, cloud)) * step(0.001, _Progress);
    picture.rgb = mix(picture.rgb, _EdgeColor.rgb * mix(1.0, picture.a, _canvasLook.z), edge);
    picture.a *= _Progress <= 0.0 ? 1.0 : seen;
    picture.rgb *= mix(1.0, _Progress <= 0.0 ? 1.0 : seen, _canvasLook.z);
    color = canvasColor(picture, tint);
}
