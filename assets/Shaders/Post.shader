// The steps of PostProcessing.cpp.
shader "Hidden/Post"

texture _BlitTexture black
texture _PostGlow black
// Strength, threshold, vignette, dither.
vector _PostBloom 0 1 0 0
// Exposure, contrast, saturation, shoulder.
vector _PostTones 1 1 1 0.8
// The reach in pixels, and the faintest edge.
vector _PostEdges 8 0.14 0 0
color _PostDark 1 1 1 1
color _PostLight 1 1 1 1
// How dark corners get, and how far they reach.
vector _PostCorners 0 1 0 0
texture _CameraDepthTexture white

common
varying vec2 uv;
float grey(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }
vec3 beside(vec2 pixels) { return textureLod(_BlitTexture, uv + pixels / vec2(textureSize(_BlitTexture, 0)), 0.0).rgb; }
vec3 around(float far) { return 0.25 * (beside(vec2(far)) + beside(vec2(-far)) + beside(vec2(far, -far)) + beside(vec2(-far, far))); }

pass Bright
test Always
write Off
cull Off
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
void main()
{
    vec3 seen = clamp(around(1.0), 0.0, 3.0);    // a single spark must not flash up as a ball
    float top = max(seen.r, max(seen.g, seen.b));
    color = vec4(seen * seen * smoothstep(_PostBloom.y - 0.15, _PostBloom.y + 0.35, top), 1.0);
}

pass Down
test Always
write Off
cull Off
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
void main() { color = vec4(mix(around(1.0), beside(vec2(0.0)), 0.3), 1.0); }

pass Up
test Always
write Off
cull Off
blend SrcAlpha OneMinusSrcAlpha
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
void main() { color = vec4(around(0.7), 0.62); }

pass Tones
test Always
write Off
cull Off
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
void main()
{
    vec4 source = texture(_BlitTexture, uv);
    vec3 c = max(source.rgb, 0.0);
    c = sqrt(c * c + texture(_PostGlow, uv).rgb * _PostBloom.x) * _PostTones.x;
    c = 0.45 * pow(c / 0.45, vec3(_PostTones.y));
    c = max(mix(vec3(grey(c)), c, _PostTones.z), 0.0);
    c *= mix(_PostDark.rgb, _PostLight.rgb, smoothstep(0.15, 0.75, grey(c)));
    float room = 1.0 - _PostTones.w;
    c = min(c, _PostTones.w) + room * (1.0 - exp(-max(c - _PostTones.w, 0.0) / room));
    c *= 1.0 - _PostBloom.z * smoothstep(0.1, 0.6, dot(uv - 0.5, uv - 0.5));
    float noise = fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.06711, 0.00584))));
    color = vec4(c + (noise - 0.5) / 255.0 * _PostBloom.w, source.a);
}

pass Edges
test Always
write Off
cull Off
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
void main()
{
    color = textureLod(_BlitTexture, uv, 0.0);
    float a = grey(beside(vec2(-0.5, 0.5))), b = grey(beside(vec2(0.5))), c = grey(beside(vec2(-0.5))), d = grey(beside(vec2(0.5, -0.5)));
    float here = grey(color.rgb), least = min(here, min(min(a, b), min(c, d))), most = max(here, max(max(a, b), max(c, d)));
    if (most - least < max(most * _PostEdges.y, 0.04))
        return;
    vec2 along = vec2(c + d - a - b, b + d - a - c);
    along = clamp(along / (min(abs(along.x), abs(along.y)) + max(most * 0.06, 0.008)), -_PostEdges.x, _PostEdges.x);
    vec3 near = 0.5 * (beside(along / 6.0) + beside(along / -6.0));
    vec3 far = 0.5 * near + 0.25 * (beside(along / 2.0) + beside(along / -2.0));
    color.rgb = grey(far) < least || grey(far) > most ? near : far;    // else the far ones have left the edge
}

// Red: how much of the sky the things around hide from a point. Green: its distance.
pass Corners
test Always
write Off
cull Off
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
include Depth
const int Samples = 10;
const float Farthest = 110.0;

vec3 seen(vec2 at)
{
    at = (floor(at * _ScreenSize.xy) + 0.5) * _ScreenSize.zw;
    return placeAt(at, distanceOf(depthAt(at)));
}

vec3 slopeAlong(vec2 at, vec3 here, vec2 by)    // to the neighbour that lies on the same surface
{
    vec3 ahead = seen(at + by) - here, behind = here - seen(at - by);
    return dot(ahead, ahead) < dot(behind, behind) ? ahead : behind;
}

void main()
{
    vec2 at = uv - 0.25 * _ScreenSize.zw;
    vec3 here = seen(at);
    float distance = dot(here, _CameraForward.xyz);
    color = vec4(0.0, distance, 0.0, 1.0);
    if (distance > Farthest)
        return;
    vec3 normal = normalize(cross(slopeAlong(at, here, vec2(0.0, _ScreenSize.w)), slopeAlong(at, here, vec2(_ScreenSize.z, 0.0))));
    float radius = _PostCorners.y * (1.0 + distance * 0.015);
    vec2 reach = 0.5 * dot(_FarMiddle.xyz, _CameraForward.xyz) / vec2(length(_FarRight.xyz), length(_FarUp.xyz)) * min(radius / distance, 0.2);

    // Nine neighbours turn their samples each another way, and the next pass takes their mean.
    vec2 cell = mod(floor(gl_FragCoord.xy), 3.0);
    float turn = (cell.x + cell.y * 3.0) / 9.0, sum = 0.0;
    for (int i = 0; i < Samples; i++) {
        float share = (float(i) + fract(turn * 4.0 + 0.05)) / float(Samples), angle = float(i) * 2.4 + turn * 6.2832;
        vec3 to = seen(at + vec2(cos(angle), sin(angle)) * reach * share) - here;
        float far = length(to);
        sum += max(dot(to, normal) / (far + 0.02) - 0.15, 0.0) * smoothstep(radius * 1.8, radius * 0.6, far);
    }
    color.r = min(sum / float(Samples) * 2.4, 0.8) * smoothstep(Farthest, Farthest * 0.4, distance);
}

pass Shade
test Greater
write Off
cull Off
blend Zero SrcColor Zero One
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
include Depth
void main()
{
    float distance = distanceOf(depthAt(uv));
    ivec2 size = textureSize(_BlitTexture, 0), middle = ivec2(uv * vec2(size));
    vec2 sum = vec2(0.0, 0.0001);
    for (int i = 0; i < 9; i++) {
        vec2 found = texelFetch(_BlitTexture, clamp(middle + ivec2(i % 3, i / 3) - 1, ivec2(0), size - 1), 0).rg;
        sum += vec2(found.x, 1.0) * max(1.0 - abs(found.y - distance) / (distance * 0.08), 0.0);
    }
    color = vec4(1.0 - sum.x / sum.y * _PostCorners.x * vec3(1.0, 0.96, 0.86), 1.0);
}

// Edges for who draws in software, and so pays for every look: the mean of two pixels along the edge. Where there is none,
// both are the same.
pass Stairs
test Always
write Off
cull Off
vertex
void main() { uv = screenUv(), gl_Position = screenPosition(); }
fragment
void main()
{
    const float Reach = 1.2, Faintest = 0.06;
    float a = beside(vec2(-0.5, 0.5)).g, b = beside(vec2(0.5)).g, c = beside(vec2(-0.5)).g, d = beside(vec2(0.5, -0.5)).g;
    vec2 along = vec2(c + d - a - b, b + d - a - c);
    along = clamp(along * 0.3 / (min(abs(along.x), abs(along.y)) + Faintest), -Reach, Reach);
    color = vec4(0.5 * (beside(along) + beside(-along)), 1.0);
}
