// Where the light comes through: open sky near the sun.
shader "Hidden/Weather/SunshaftsMask"

include Weather
texture _CameraDepthTexture white
texture _SkyTex white
texture _CloudTex clear
texture _VolumetricCloudDepthTex clear

pass Mask
test Always
write Off
cull Off

vertex
include ScreenVertex

fragment
include Depth
include Weather
varying vec2 uv;

void main()
{
    float open = step(1.0, depthAt(uv)) * texture(_SkyTex, uv).a;
    open *= (1.0 - 0.6 * texture(_CloudTex, uv).a) * (1.0 - 0.9 * texture(_VolumetricCloudDepthTex, uv).a);
    color = vec4(open * pow(max(dot(normalize(farAt(uv)), toSun()), 0.0), 14.0));
}
