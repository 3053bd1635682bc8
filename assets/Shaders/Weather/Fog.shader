// The colour of the fog before each pixel. Alpha: the light that the clouds let down there.
shader "Hidden/Weather/Fog"

include Weather
texture _CameraDepthTexture white
texture _CloudShapes black
keyword _CLOUD_SHADOWS

pass Fog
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

void main()
{
    float depth = depthAt(uv);
    vec3 place = placeAt(uv, distanceOf(depth));
    color = vec4(depth < 1.0 ? fogColor(place) : horizonFog(normalize(place)), 1.0);
#ifdef _CLOUD_SHADOWS
    // Far smaller than the clouds themselves, or a whole map would lie under one of them.
    vec3 world = place + _CameraPosition.xyz;
    vec2 above = world.xz - toSun().xz * world.y / max(toSun().y, 0.2);
    if (depth < 1.0)
        color.a -= 0.2 * smoothstep(0.05, 0.5, heapAt(above * 9.0, _WeatherCumulus.a)) * smoothstep(15.0, 50.0, length(place));
#endif
}
