// Lays the weather's buffers over the picture. The depth test tells sky from land, for each sample of an edge.
shader "Hidden/Weather/Composite"

include Weather
texture _CameraDepthTexture white
texture _SkyTex black
texture _FogTex black
texture _CloudTex clear
texture _VolumetricCloudDepthTex clear
texture _SunshaftTex black

common
vec4 softly(sampler2D buffer_, vec2 at)    // hides its dither
{
    vec2 by = 0.5 / vec2(textureSize(buffer_, 0));
    return 0.25 * (texture(buffer_, at + by) + texture(buffer_, at - by) + texture(buffer_, at + by * vec2(1.0, -1.0))
                   + texture(buffer_, at + by * vec2(-1.0, 1.0)));
}

pass SkyBehind
test LessEqual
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
    vec4 sky = texture(_SkyTex, uv), high = texture(_CloudTex, uv), low = softly(_VolumetricCloudDepthTex, uv);
    vec4 clouds = (low + high * (1.0 - low.a)) * sky.a;
    color = vec4(clouds.rgb + sky.rgb * (1.0 - clouds.a) + (dither() - 0.5) / 255.0, 1.0);
}

pass FogOver
test Greater
write Off
cull Off
blend One SrcAlpha Zero One

vertex
include ScreenVertex

fragment
include Depth
include Weather
varying vec2 uv;

void main()
{
    // At an edge the depth may be that of the sky beside what is fogged here.
    float depth = depthAt(uv);
    vec2 by = _ScreenSize.zw;
    if (depth >= 1.0)
        depth = min(min(depthAt(uv + vec2(by.x, 0.0)), depthAt(uv - vec2(by.x, 0.0))), min(depthAt(uv + vec2(0.0, by.y)), depthAt(uv - vec2(0.0, by.y))));
    vec4 fog = texture(_FogTex, uv);
    float amount = fogAmount(placeAt(uv, distanceOf(depth)));
    color = vec4(fog.rgb * amount, (1.0 - amount) * fog.a);
}

pass ShaftsOver
test Always
write Off
cull Off
blend One SrcAlpha Zero One

vertex
include ScreenVertex

fragment
include Depth
include Weather
varying vec2 uv;

void main()
{
    vec3 rays = softly(_SunshaftTex, uv).rgb;
    color = vec4(rays, 1.0 - 0.7 * max(rays.r, rays.b));    // what is bright already gains little
}
