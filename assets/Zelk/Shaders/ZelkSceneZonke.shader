// The stun's blur: the picture mixed with what was.
shader "Hidden/ZELK/SceneZonke"

texture _BlitTexture black
texture _ZelkZonkeSum black
float _ZelkZonkeScale 0

pass Blend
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
    vec3 now = texture(_BlitTexture, uv).rgb, before = texture(_ZelkZonkeSum, uv).rgb;
    color = vec4(mix(now, before, clamp(_ZelkZonkeScale, 0.0, 1.0)), 1.0);
}
