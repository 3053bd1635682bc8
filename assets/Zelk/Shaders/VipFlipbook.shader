// Plays a sheet of pictures, row by row from the top; each fades into the next.
shader "ZELK/W5/VipFlipbook"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1
vector _Sheet 1 1 1 15    // columns, rows, pictures, pictures a second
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
vec4 picture(float number)
{
    float index = mod(number, _Sheet.z);
    return texture(_MainTex, (part + vec2(mod(index, _Sheet.x), _Sheet.y - 1.0 - floor(index / _Sheet.x))) / _Sheet.xy);
}

void main()
{
    float at = _Time.y * _Sheet.w;
    vec4 shown = mix(picture(floor(at)), picture(floor(at) + 1.0), fract(at));
    color = canvasPaint(shown.rgb, shown.a);
}
