// Draws the mask out, away from the sun.
shader "Hidden/Weather/Sunshafts"

include Weather
texture _CameraDepthTexture white
texture _SunshaftMaskTex black

pass Rays
test Always
write Off
cull Off

vertex
include ScreenVertex

fragment
include Depth
include Weather
varying vec2 uv;

const int Steps = 24;

void main()
{
    float facing = smoothstep(0.35, 0.75, dot(_CameraForward.xyz, toSun()));
    color = vec4(0.0);
    if (facing <= 0.0)
        return;
    vec2 stride = (screenOf(toSun() * 100.0) - uv) / float(Steps), at = uv + stride * dither();
    float sum = 0.0;
    for (int i = 0; i < Steps; i++, at += stride)
        sum += textureLod(_SunshaftMaskTex, at, 0.0).r;
    float near = max(dot(normalize(farAt(uv)), toSun()), 0.0);
    color.rgb = _WeatherShafts.rgb * (sum / float(Steps) * facing * pow(near, 5.0) * 0.42);
}
