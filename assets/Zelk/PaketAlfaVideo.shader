// Videos without transparency of their own carry it beside the picture: colours in the left half, in the right one white where
// the picture is opaque.
shader "ZELK/PaketAlfaVideo"
queue 3000
tag RenderType Transparent

texture _MainTex white

pass Unlit
blend One OneMinusSrcAlpha
test LessEqual
write Off
cull Off

common
varying vec4 tint;
varying vec2 uv;

vertex
void main()
{
    tint = aColor;
    uv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = clipPosition(fromCamera());
}

fragment
void main()
{
    float edge = 0.5 / float(textureSize(_MainTex, 0).x);    // the halves must not run into each other
    float left = clamp(uv.x * 0.5, edge, 0.5 - edge);
    vec4 picture = vec4(texture(_MainTex, vec2(left, uv.y)).rgb, texture(_MainTex, vec2(left + 0.5, uv.y)).g);
    picture.rgb *= mix(1.0, picture.a, _canvasLook.z);
    color = canvasColor(picture, tint);
}
