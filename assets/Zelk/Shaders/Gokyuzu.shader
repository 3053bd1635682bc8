// The sky: three colours by height, the sun with its glow, clouds that drift, mountains in the mist.
shader "ZELK/Gokyuzu"
queue 1000

color _UstRenk 0.27 0.48 0.78 1
color _UfukRenk 0.74 0.84 0.92 1
color _YerRenk 0.42 0.41 0.38 1
color _GunesRenk 1 0.95 0.84 1
texture _BulutDoku black
float _BulutDokuVar 0
float _BulutKapsam 0.5
float _Parlaklik 1
float _Gece 0
float _ZelkGece 0    // the game's night: a map's own sky keeps the colours of its day, and is dimmed
float _DagBoyu 0.2    // how high the mountains reach; 0: there are none
color _DagRenk 0.36 0.46 0.54 1

pass Forward
test LessEqual
write Off
cull Off

common
varying vec3 direction;

vertex
void main()
{
    direction = skyDirection();
    gl_Position = screenPosition();
}

fragment
include Heavens

/// Each range nearer, lower and darker; mist lies at its feet.
vec3 withMountains(vec3 sky, vec3 horizon, vec3 stone, vec2 way, float up, float near)
{
    float clear = (0.36 + 0.34 * near) * clamp(up / max(_DagBoyu * 0.9, 0.001), 0.0, 1.0);
    return mix(sky, mix(horizon, stone, clear), clamp((_DagBoyu * rangeHeight(way, near) - up) * 400.0, 0.0, 1.0));
}

void main()
{
    vec3 d = normalize(direction);
    float night = max(_Gece, _ZelkGece);
    vec3 dimmed = mix(vec3(1.0), vec3(0.1, 0.11, 0.18), night - _Gece), horizon = _UfukRenk.rgb * dimmed;
    vec3 sky = mix(horizon, _UstRenk.rgb * dimmed, pow(clamp(d.y, 0.0, 1.0), 0.55));
    sky = mix(sky, _YerRenk.rgb * dimmed, smoothstep(0.03, 0.4, -d.y));
    if (night > 0.0)
        sky += stars(d, 90.0, 0.1) * night;
    if (_BulutDokuVar > 0.5 && d.y > 0.01) {
        vec2 at = d.xz / (max(d.y, 0.0) + 0.12) * 0.35 + _Time.x * vec2(0.0012, 0.0007);
        float cloud = smoothstep(1.0 - _BulutKapsam, 1.35 - _BulutKapsam, texture(_BulutDoku, at).r);
        vec3 white = mix(horizon, vec3(1.0), 0.75) * mix(mix(vec3(1.0), _GunesRenk.rgb, 0.6), vec3(0.17, 0.21, 0.33), night);
        sky = mix(sky, white, cloud * smoothstep(0.01, 0.2, d.y) * 0.85);
    }
    float near = clamp(dot(d, _LightPlaces[0].xyz), 0.0, 1.0);
    if (near > 0.7 && _LightPlaces[0].w == 0.0 && dot(_LightColors[0].rgb, vec3(1.0)) > 0.0) {
        float seas = near > 0.9992 ? 1.0 - 0.5 * textureLod(_BulutDoku, (d.xy + d.zz) * 3.0, 0.0).r : 1.0;    // of the moon
        sky += mix(_GunesRenk.rgb * sunDisc(near), vec3(0.82, 0.86, 0.94) * moonDisc(near) * seas, night);
    }
    if (d.y < _DagBoyu) {
        vec2 way = d.xz / max(length(d.xz), 0.0001);
        vec3 stone = _DagRenk.rgb * mix(1.0, 0.16, night);
        for (float range = 0.0; range <= 1.0; range += 0.5)
            sky = withMountains(sky, horizon, stone, way, d.y, range);
    }
    color = vec4(sky * _Parlaklik, 1.0);
}
