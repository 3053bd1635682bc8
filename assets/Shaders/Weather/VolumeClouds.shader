// Heaps of cloud with depth: each pixel's ray is followed through them. Colours are multiplied by alpha.
shader "Hidden/Weather/VolumeClouds"

include Weather
texture _CameraDepthTexture white
texture _CloudShapes black
texture _CloudBillows grey

pass VolumeClouds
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

const float Thickness = 620.0;
const int Steps = 44;

// The cube repeats. Each slice has a rim of one texel; red is the slice itself, green the next one.
float billows(vec3 at)
{
    at = fract(at) * 64.0;
    float slice = min(floor(at.y), 63.0);
    vec2 corner = vec2(mod(slice, 8.0), floor(slice / 8.0)) * 66.0;
    vec2 both = textureLod(_CloudBillows, (corner + 1.0 + at.xz) / 528.0, 0.0).rg;
    return mix(both.x, both.y, at.y - slice);
}

// `at.y` counts from the bottom of the layer. Heaps are flat below, and the larger ones rise higher.
float density(vec3 at, bool fine)
{
    float up = at.y / Thickness;
    float body = (sqrt(heapAt(at.xz, _WeatherVolume.a)) - up * up * up * 0.75) * smoothstep(0.0, 0.14, up);
    if (body <= 0.0)
        return 0.0;
    at.xz = drifted(at.xz);
    body -= (1.0 - billows(at / 1100.0)) * (0.5 + 0.5 * up);
    if (fine && body > 0.0)
        body -= (1.0 - billows(at / 300.0)) * 0.17;
    return clamp(body * 9.0, 0.0, 1.0);
}

bool isHidden()    // with all that the composite may blend into it
{
    vec2 reach = 5.0 * _ScreenSize.zw;
    return max(max(depthAt(uv + reach), depthAt(uv - reach)), max(depthAt(uv + reach * vec2(1.0, -1.0)), depthAt(uv))) < 1.0
           && depthAt(uv + reach * vec2(-1.0, 1.0)) < 1.0;
}

void main()
{
    vec3 way = normalize(farAt(uv)), sun = toSun();
    color = vec4(0.0);
    if (way.y <= 0.0 || isHidden())
        return;
    float bottom = max(_WeatherDrift.z - _CameraPosition.y, 50.0);
    float enters = toLayer(way, bottom), stride = toLayer(way, Thickness) / float(Steps);
    float near = max(dot(way, sun), 0.0), night = _WeatherLook.x;
    vec3 lit = _WeatherVolume.rgb * _WeatherVolume.rgb * (0.92 + 0.5 * pow(near, 6.0) + 1.2 * pow(near, 60.0));
    vec3 shade = mix(_WeatherZenith.rgb, _WeatherVolume.rgb, 0.46 - 0.22 * night);
    shade *= shade;

    // Four neighbours start a quarter of a step apart, and the composite takes their mean.
    vec2 cell = mod(floor(gl_FragCoord.xy), 2.0);
    float clear = 1.0, distance = 0.0, first = fract(cell.x * 0.5 + cell.y * 0.75) + 0.125;
    vec3 sum = vec3(0.0);
    for (int i = 0; i < Steps && clear > 0.02; i++) {
        float step_ = float(i) + first, far = enters + stride * step_;
        vec3 at = vec3(_CameraPosition.xz + way.xz * far, Thickness * step_ / float(Steps)).xzy;
        float here = density(at, true);
        if (here <= 0.0)
            continue;
        float before = density(at + sun * 35.0, true) * 0.45 + density(at + sun * 110.0, false) * 0.75 + density(at + sun * 280.0, false);
        float light = exp(-before * 1.25) * 0.8 + exp(-before * 0.3) * 0.2;
        float taken = clear * (1.0 - exp(-here * stride * 0.02));
        float above = density(at + vec3(0.0, 90.0, 0.0), false) + heapAt(at.xz, _WeatherVolume.a);    // hides the sky from it
        float bulge = billows(vec3(drifted(at.xz), at.y).xzy / 620.0);
        sum += taken * mix(shade * (0.8 + 0.55 * bulge - 0.2 * above + 0.5 * at.y / Thickness), lit, light);
        distance += taken * far;
        clear -= taken;
    }
    float cover = 1.0 - clear;
    if (cover > 0.001)
        color = hazed(vec4(sqrt(sum / cover), 1.0) * min(cover * 1.02, 1.0), horizonFog(way), skyGradient(way), distance / cover, way.y);
}
