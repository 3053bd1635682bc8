// The death grey. The mask's alpha tells how much of the living colour stays.
shader "Hidden/ZELK/OlumGri"

texture _BlitTexture black
texture _ZelkOlumMaske clear
texture _ZelkOlumOnce black
texture _CameraDepthTexture white
vector _ZelkOlumGri 1 0.50196 0 0
float _ZelkOlumFark 8

common
vec3 grey(vec3 c)
{
    float level = dot(c, vec3(0.299, 0.578, 0.144)) * _ZelkOlumGri.y;
    return c * _ZelkOlumGri.x + level * (1.0 - _ZelkOlumGri.x);
}

// Whether what is drawn here lies behind what was there.
bool hidden(vec4 at)
{
    float there = texelFetch(_CameraDepthTexture, ivec2(at.xy), 0).r;
    return at.z > there + 0.00002;
}

pass Grey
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
    vec4 living = texture(_BlitTexture, uv);
    color = vec4(grey(living.rgb), living.a);
}

pass GreyMasked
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
    vec4 living = texture(_BlitTexture, uv);
    color = vec4(mix(grey(living.rgb), living.rgb, texture(_ZelkOlumMaske, uv).a), living.a);
}

// A character's pixels that nothing hides.
pass Mask
test Always
write Off
cull Off
vertex
void main() { gl_Position = clipPosition(fromCamera()); }
fragment
void main()
{
    if (hidden(gl_FragCoord))
        discard;
    color = vec4(1.0);
}

// A sign's pixels behind a wall: the wall is grey there.
pass Hidden
test Always
write Off
cull Off
vertex
void main() { gl_Position = clipPosition(fromCamera()); }
fragment
void main()
{
    if (!hidden(gl_FragCoord))
        discard;
    color = vec4(0.0);
}

// Where effects, water and weather changed the picture.
pass Diff
blend One One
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
    vec3 change = abs(texture(_BlitTexture, uv).rgb - texture(_ZelkOlumOnce, uv).rgb);
    color = vec4(clamp(max(change.r, max(change.g, change.b)) * _ZelkOlumFark, 0.0, 1.0));
}
