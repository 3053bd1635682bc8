// Flat layers of clouds, from the highest down. Colours are multiplied by alpha.
shader "Hidden/Weather/Clouds"

include Weather
texture _CameraDepthTexture white
texture _CloudShapes black
texture _FogTex grey
texture _SkyTex grey
keyword _CUMULUS
keyword _ALTOCUMULUS
keyword _CIRRUS
keyword _CONTRAILS

pass Clouds
test Always
write Off
cull Off

vertex
include ScreenVertex

fragment
include Depth
include Weather
include Clouds
varying vec2 uv;

vec3 shapes(vec2 world, float tile) { return texture(_CloudShapes, drifted(world) / tile).rgb; }
vec4 over(vec4 behind, vec3 lit, float cover) { return vec4(lit * cover, cover) + behind * (1.0 - cover); }

void main()
{
    vec3 way = normalize(farAt(uv));
    way.y = max(way.y, 0.0);
    vec3 fog = texture(_FogTex, uv).rgb, sky = texture(_SkyTex, uv).rgb;
    vec2 ahead = way.xz * toLayer(way, 1.0), here = _CameraPosition.xz;
    float near = max(dot(way, toSun()), 0.0), glow = 1.0 + 0.35 * pow(near, 12.0);
    color = vec4(0.0);
#ifdef _CIRRUS
    float streaks = shapes(here + ahead * 6000.0, 52000.0).b;
    color = over(color, _WeatherCirrus.rgb * glow, smoothstep(0.78 - _WeatherCirrus.a, 1.35 - _WeatherCirrus.a, streaks) * 0.5);
#endif
#ifdef _CONTRAILS
    vec2 trail = drifted(here + ahead * 7000.0);
    float frayed = shapes(trail, 9000.0).g, off = abs(fract(dot(trail, vec2(0.6, 0.8)) / 40000.0 + 0.2) - 0.5) * 40000.0;
    color = over(color, _WeatherCirrus.rgb * glow, smoothstep(60.0 + 200.0 * frayed, 0.0, off) * _WeatherDrift.w);
#endif
#ifdef _ALTOCUMULUS
    vec2 middle = here + ahead * 2600.0;
    float field = smoothstep(0.84 - _WeatherAltocumulus.a, 1.15 - _WeatherAltocumulus.a, shapes(middle + 7000.0, 34000.0).r);
    color = over(color, _WeatherAltocumulus.rgb * glow, smoothstep(0.4, 0.8, shapes(middle, 4200.0).g) * field * 0.6);
#endif
#ifdef _CUMULUS
    // Lit where less cloud lies towards the light and above; from below, that shows them round.
    vec2 low = here + ahead * _WeatherDrift.z * 2.2;
    float fleece = shapes(low, 4200.0).g + shapes(low, 1300.0).g * 0.5 - 0.75, heap = heapAt(low + fleece * 260.0, _WeatherCumulus.a);
    float before = heapAt(low + fleece * 260.0 + toSun().xz * 130.0 - way.xz * 200.0, _WeatherCumulus.a);
    float light = clamp(1.0 - before * 0.95 + heap * 0.25 + fleece * 0.45, 0.0, 1.0);
    vec3 shade = mix(_WeatherZenith.rgb, _WeatherCumulus.rgb, 0.52 - 0.3 * _WeatherLook.x);
    color = over(color, mix(shade, _WeatherCumulus.rgb * glow, light), smoothstep(0.02, 0.34, heap + fleece * 0.22 * min(heap * 8.0, 1.0)));
#endif
    color = hazed(color, fog, sky, toLayer(way, _WeatherDrift.z), way.y);
}
