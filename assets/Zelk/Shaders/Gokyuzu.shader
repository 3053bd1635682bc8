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
float ridge(vec2 way, float seed)    // 0 .. 1, around the horizon
{
    vec4 waves = abs(sin(vec4(dot(way, vec2(2.3, 3.9)), dot(way, vec2(-7.1, 5.2)), dot(way, vec2(13.7, 11.3)), dot(way, vec2(-31.0, 27.0)))
                         + seed * vec4(1.0, 2.3, 3.1, 4.7)));
    return dot(1.0 - waves, vec4(0.5, 0.27, 0.15, 0.08));
}

/// Each range nearer, lower and darker; mist lies at its feet.
vec3 withMountains(vec3 sky, vec2 way, float up, float near)
{
    float high = _DagBoyu * (1.0 - 0.56 * near) * (0.25 + 0.75 * ridge(way, 1.7 + near * 9.0));
    float clear = (0.36 + 0.34 * near) * clamp(up / max(_DagBoyu * 0.9, 0.001), 0.0, 1.0);
    vec3 slope = mix(_UfukRenk.rgb, _DagRenk.rgb * mix(1.0, 0.3, _Gece), clear);
    return mix(sky, slope, clamp((high - up) * 400.0, 0.0, 1.0));
}

void main()
{
    vec3 d = normalize(direction);
    vec3 sky = mix(_UfukRenk.rgb, _UstRenk.rgb, pow(clamp(d.y, 0.0, 1.0), 0.55));
    sky = mix(sky, _YerRenk.rgb, smoothstep(0.03, 0.4, -d.y));
    if (_BulutDokuVar > 0.5 && d.y > 0.01) {
        vec2 at = d.xz / (max(d.y, 0.0) + 0.12) * 0.35 + _Time.x * vec2(0.0012, 0.0007);
        float cloud = smoothstep(1.0 - _BulutKapsam, 1.35 - _BulutKapsam, texture(_BulutDoku, at).r);
        vec3 white = mix(_UfukRenk.rgb, vec3(1.0), 0.75) * mix(vec3(1.0), _GunesRenk.rgb, 0.6 * (1.0 - _Gece)) * mix(vec3(1.0), vec3(0.2, 0.26, 0.4), _Gece);
        sky = mix(sky, white, cloud * smoothstep(0.01, 0.2, d.y) * 0.85);
    }
    if (_Gece > 0.0) {
        vec3 cell = floor(d * 90.0), star = fract(sin(cell * 12.9898 + cell.yzx * 78.233 + cell.zxy * 37.719) * 43758.5453);
        float away = length(fract(d * 90.0) - 0.3 - 0.4 * star);
        sky += vec3(0.9, 0.95, 1.0) * smoothstep(0.16, 0.02, away) * step(0.9, star.x) * star.y * _Gece * smoothstep(0.02, 0.3, d.y);
    }
    if (_LightPlaces[0].w == 0.0 && dot(_LightColors[0].rgb, vec3(1.0)) > 0.0) {
        float near = clamp(dot(d, _LightPlaces[0].xyz), 0.0, 1.0);
        float disc = smoothstep(0.99955, 0.9998, near) + 0.35 * pow(near, 350.0) + 0.12 * pow(near, 24.0);
        float moon = smoothstep(0.99925, 0.9994, near) + 0.16 * pow(near, 260.0);
        sky += _GunesRenk.rgb * disc * (1.0 - _Gece) + vec3(0.9, 0.93, 1.0) * moon * _Gece;
    }
    vec2 way = d.xz / max(length(d.xz), 0.0001);
    sky = withMountains(sky, way, d.y, 0.0);
    sky = withMountains(sky, way, d.y, 0.5);
    sky = withMountains(sky, way, d.y, 1.0);
    color = vec4(sky * _Parlaklik, 1.0);
}
