// A panel drawn by numbers alone: a rounded plate with a light edge, a fine line below it and a glow around it. Lengths are units
// of the box; the plate keeps _Pad away from its edges, where the glow has its room.
shader "ZELK/W5/ModernPanel"
queue 3000
tag RenderType Transparent

texture _MainTex white
vector _Piece 0 0 1 1
vector _RectSize 100 100 0 0
float _Pad 0
float _Radius 8
color _FillTop 0 0 0 0
color _FillBottom 0 0 0 0
float _GradH 0              // 1: from left to right
float _Sheen 0              // light from above, over this height
float _SheenH 1
color _InnerColor 0 0 0 0
float _InnerW 1
color _BorderTop 0 0 0 0
color _BorderBottom 0 0 0 0
float _BorderW 1
color _LineColor 0 0 0 0    // along the upper edge; 1: around the upper half
float _LineInset 2
float _LineArc 0
color _GlowColor 0 0 0 0
float _GlowW 1
float _GlowTop 1            // share of the glow that is left at the top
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
float outside(vec2 at, vec2 reach, float radius)    // distance from a rounded box; below 0 in it
{
    vec2 away = abs(at) - reach + radius;
    return length(max(away, 0.0)) + min(max(away.x, away.y), 0.0) - radius;
}

vec4 over(vec4 below, vec4 ink, float cover)    // multiplied by alpha already
{
    float a = ink.a * clamp(cover, 0.0, 1.0);
    return vec4(ink.rgb * a, a) + below * (1.0 - a);
}

void main()
{
    vec2 at = (part - 0.5) * _RectSize.xy, reach = max(_RectSize.xy * 0.5 - _Pad, vec2(0.5));
    float away = outside(at, reach, min(_Radius, min(reach.x, reach.y)));
    float pixel = max(fwidth(part.y) * _RectSize.y, 0.0001);
    float inside = clamp(0.5 - away / pixel, 0.0, 1.0);
    float down = clamp((reach.y - at.y) / (2.0 * reach.y), 0.0, 1.0), along = clamp(at.x / (2.0 * reach.x) + 0.5, 0.0, 1.0);

    float far = max(away, 0.0) / _GlowW;
    float room = _Pad > 0.0 ? clamp(1.0 - away / _Pad, 0.0, 1.0) : 0.0;
    vec4 seen = over(vec4(0.0), _GlowColor, exp(-far * far * 0.7) * room * mix(_GlowTop, 1.0, down) * (1.0 - inside));

    vec4 plate = over(vec4(0.0), mix(_FillTop, _FillBottom, mix(down, along, _GradH)), 1.0);
    float sheen = clamp(1.0 - (reach.y - at.y) / max(_SheenH, 0.001), 0.0, 1.0);
    plate = over(plate, vec4(1.0), _Sheen * sheen * sheen);
    float deep = -away / max(_InnerW, 0.001);
    plate = over(plate, _InnerColor, exp(-deep * deep * 2.0));

    float fromTop = mix(1.0 - at.x * at.x / (reach.x * reach.x), at.y / max(length(at), 0.001), _LineArc);
    float line = clamp(1.0 - (abs(away + _LineInset + _BorderW) - 0.5) / pixel, 0.0, 1.0);
    float upper = step(mix(reach.y - _Radius - _LineInset, 0.0, _LineArc), at.y);
    plate = over(plate, _LineColor, line * upper * max(fromTop, 0.0) * max(fromTop, 0.0));
    plate = over(plate, mix(_BorderTop, _BorderBottom, down), step(0.001, _BorderW) * (0.5 + (away + _BorderW) / pixel));

    seen = plate * inside + seen * (1.0 - plate.a * inside);
    color = vec4(seen.rgb * tint.rgb, seen.a) * (tint.a * canvasClip());
}
