// Colour grading: a balance of the inks, then a matrix for contrast, saturation, hue and brightness.
shader "Hidden/ZELK/SceneHdr"

texture _BlitTexture black
vector _ZelkHdrCmyk 0 0 0 0
matrix _ZelkHdrMatrix

pass Grade
test Always
write Off
cull Off
common
varying vec2 uv;
vertex
void main()
{
    uv = screenUv();
    gl_Position = screenPosition();
}
fragment
void main()
{
    vec4 source = texture(_BlitTexture, uv);
    vec3 ink = 1.0 - clamp(source.rgb, 0.0, 1.0);
    float black = min(ink.r, min(ink.g, ink.b));
    float rest = max(1.0 - black, 0.00001), less = black - _ZelkHdrCmyk.w;
    vec3 balanced = 1.0 - (less + (1.0 - less) * ((ink - black) / rest - _ZelkHdrCmyk.xyz));
    color = vec4(clamp((_ZelkHdrMatrix * vec4(balanced, 1.0)).rgb, 0.0, 1.0), source.a);
}
