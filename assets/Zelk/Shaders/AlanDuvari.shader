// The wall around the last stand's safe zone: a bright line on the ground, and embers that rise from it in a lattice of diamonds.
// u counts tiles along the ring; v runs from its foot, which is sunk into the ground, to its top.
shader "ZELK/AlanDuvari"
queue 3000
tag RenderType Transparent

color _Glow 1 0.42 0.14 1
color _Line 1 0.86 0.52 1
float _Height 24
float _LineOffset 2
float _TileMeters 14

pass Unlit
blend One OneMinusSrcAlpha
write Off
cull Off

common
varying vec2 uv;

vertex
void main()
{
    uv = aUv;
    gl_Position = clipPosition(fromCamera());
}

fragment
// Whole waves in a tile, so that the ring closes.
float wave(float along, float count, float phase)
{
    return 0.5 + 0.5 * sin(6.2831853 * along * count + phase);
}

void main()
{
    float time = _Time.x;
    float above = max(uv.y * _Height - _LineOffset, 0.0);
    float share = above / max(_Height - _LineOffset, 0.1);

    float tongues = wave(uv.x, 3.0, time * 0.9 + above * 0.12) * wave(uv.x, 7.0, -time * 1.3 - above * 0.2);
    float veil = pow(1.0 - share, 2.2) * (0.26 + 0.3 * tongues);

    vec2 cell = vec2(uv.x * 6.0, (above - time * 0.7) * 6.0 / _TileMeters);
    vec2 toLine = abs(fract(vec2(cell.x + cell.y, cell.x - cell.y)) - 0.5);
    float blur = fwidth(cell.x) + fwidth(cell.y);
    float lattice = (1.0 - smoothstep(0.015, 0.03 + blur, min(toLine.x, toLine.y))) * (1.0 - smoothstep(0.1, 0.5, blur));
    float bright = exp(-above * 1.6) * 0.85 + lattice * pow(1.0 - share, 4.0) * 0.4;

    color = vec4(_Glow.rgb * veil + _Line.rgb * bright, min(veil * 0.8 + bright * 0.4, 1.0));
}
