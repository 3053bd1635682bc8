// The sky: three colours by height, the sun with its glow, clouds that drift.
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
void main()
{
    vec3 d = normalize(direction);
    vec3 sky = mix(_UfukRenk.rgb, _UstRenk.rgb, pow(clamp(d.y, 0.0, 1.0), 0.55));
    sky = mix(sky, _YerRenk.rgb, smoothstep(0.0, 0.12, -d.y));
    if (_BulutDokuVar > 0.5 && d.y > 0.01) {
        vec2 at = d.xz / (d.y + 0.12) * 0.35 + _Time.x * vec2(0.0012, 0.0007);
        float cloud = smoothstep(1.0 - _BulutKapsam, 1.35 - _BulutKapsam, texture(_BulutDoku, at).r);
        vec3 white = mix(_UfukRenk.rgb, vec3(1.0), 0.75) * mix(1.0, 0.35, _Gece);
        sky = mix(sky, white, cloud * smoothstep(0.01, 0.2, d.y) * 0.85);
    }
    if (_LightPlaces[0].w == 0.0 && dot(_LightColors[0].rgb, vec3(1.0)) > 0.0) {
        float near = clamp(dot(d, _LightPlaces[0].xyz), 0.0, 1.0);
        float disc = smoothstep(0.99955, 0.9998, near) + 0.35 * pow(near, 350.0) + 0.12 * pow(near, 24.0);
        sky += _GunesRenk.rgb * disc * (1.0 - _Gece);
    }
    color = vec4(sky * _Parlaklik, 1.0);
}
