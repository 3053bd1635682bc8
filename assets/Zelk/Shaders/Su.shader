// Water: clear at the shore, deep colours and the sky farther out. It asks the terrain how deep it is.
shader "ZELK/Su"
queue 2900
tag RenderType Transparent

texture _BumpMap normal
color _ShallowColor 0.46 0.66 0.58 1
color _DeepColor 0.1 0.3 0.36 1
color _FoamColor 0.92 0.96 0.95 1
color _SkyColor 0.6 0.76 0.9 1
float _ReflectionStrength 0.7
float _SpecIntensity 0.75
float _WaveSize 9          // metres of the ripples' picture
float _WaveHeight 0        // metres; only for meshes with a vertex every metre or two
float _Clearness 1.6        // metres until the ground is gone

texture _TerrainShape black
vector _TerrainCorner 0 0 0 0
vector _TerrainSize 1 1 1 0    // w: corners along a side; 0: there is no terrain
// For phones: one wave instead of two, and no glints.
float _ZelkSuUcuz 0
float _ZelkGece 0

include Weather
// With these it mirrors what the camera sees.
float _CameraHasOpaque 0
texture _CameraOpaqueTexture black
texture _CameraDepthTexture white

common
// The swell at a place of the world: its height, then its slopes along x and z.
vec3 swell(vec2 at)
{
    const vec3 alongX = vec3(0.62, -0.45, 0.9), alongZ = vec3(0.35, 0.88, -0.7), share = vec3(0.5, 0.3, 0.2);
    vec3 phase = at.x * alongX + at.y * alongZ + _Time.x * vec3(1.1, 1.4, 1.7), steep = cos(phase) * share;
    return vec3(dot(sin(phase), share), dot(steep, alongX), dot(steep, alongZ)) * _WaveHeight;
}

pass Forward
blend SrcAlpha OneMinusSrcAlpha One OneMinusSrcAlpha
write Off

vertex
varying vec3 place;
void main()
{
    place = fromCamera();
    place.y += swell(worldPosition(place).xz).x;
    gl_Position = clipPosition(place);
}

fragment
include Lighting
include Fog
include Terrain
include Depth
include Weather
varying vec3 place;

// Follows the mirrored ray across the picture, in ever longer strides. Alpha: how sure that is.
vec4 mirrored(vec3 way)
{
    float near = 0.0, far = 0.4;
    vec2 at = screenOf(place + way * 5000.0);
    bool hits = false;
    for (int i = 0; i < 26 && !hits; i++) {
        vec3 point = place + way * far;
        float depth = depthAt(screenOf(point)), behind = dot(point, _CameraForward.xyz) - distanceOf(depth);
        hits = depth < 1.0 && behind > 0.0 && behind < (far - near) * 1.5 + 0.5;
        if (!hits)
            near = far, far = far * 1.26 + 0.2;
    }
    for (int i = 0; i < 4 && hits; i++) {
        float middle = 0.5 * (near + far);
        vec3 point = place + way * middle;
        if (dot(point, _CameraForward.xyz) > distanceOf(depthAt(screenOf(point))))
            far = middle;
        else
            near = middle;
    }
    if (hits)
        at = screenOf(place + way * far);
    else if (depthAt(at) < 1.0 && distanceOf(depthAt(at)) < dot(place, _CameraForward.xyz))
        return vec4(0.0);    // the sky lies behind something that stands before the water
    vec2 inside = min(at, 1.0 - at);
    return vec4(textureLod(_CameraOpaqueTexture, at, 0.0).rgb, smoothstep(-0.04, 0.0, inside.x) * smoothstep(0.0, 0.08, inside.y));
}

void main()
{
    vec3 at = place + _CameraPosition.xyz;
    float depth = 4.0;
    if (_TerrainSize.w > 1.0)
        depth = at.y - _TerrainCorner.y - terrainHeight(at.xz - _TerrainCorner.xz);
    if (depth < 0.0)
        discard;

    vec2 wave = at.xz / _WaveSize;
    vec2 one = texture(_BumpMap, wave + _Time.x * vec2(0.012, 0.017)).xy, two = vec2(0.5);
    if (_ZelkSuUcuz < 0.5)
        two = texture(_BumpMap, wave.yx * 2.3 - _Time.x * vec2(0.023, 0.011)).xy;
    vec2 slope = (one + two - 1.0) * (0.35 + 0.65 * clamp(depth, 0.0, 1.0));
    float far = length(place);
    slope *= 1.0 / (1.0 + far * 0.012);    // seen flat, waves melt together
    slope -= swell(at.xz).yz * 1.6;
    vec3 normal = normalize(vec3(slope.x, 1.6, slope.y));

    Surface s;
    s.albedo = mix(_ShallowColor.rgb, _DeepColor.rgb, 1.0 - exp(-depth / _Clearness));
    s.normal = normal;
    s.metallic = 0.0;
    s.smoothness = 0.0;
    s.emission = vec3(0.0);
    vec3 body = litColor(s, place);

    vec3 view = -normalize(place);
    float flat_ = 1.0 - clamp(dot(view, normal), 0.0, 1.0);
    float mirror = (0.03 + 0.97 * flat_ * flat_ * flat_ * flat_) * _ReflectionStrength;
    vec3 up = reflect(-view, normal), high = _SkyColor.rgb * mix(vec3(1.0), vec3(0.12, 0.15, 0.22), _ZelkGece);
    vec3 sky = mix(_FogColor.w > 0.5 ? _FogColor.rgb : high, high, clamp(up.y * 2.5, 0.0, 1.0));
    if (_WeatherOn > 0.5)
        sky = mix(sky, flared(skyGradient(vec3(up.x, abs(up.y), up.z)), up), 0.7);
    if (_CameraHasOpaque > 0.5 && _ZelkSuUcuz < 0.5) {
        vec3 calm = reflect(-view, normalize(normal + vec3(0.0, 4.0, 0.0)));
        vec4 seen = mirrored(vec3(calm.x, max(calm.y, 0.01), calm.z));
        sky = mix(sky, seen.rgb, seen.a);
        mirror = (0.12 + 0.88 * pow(1.0 - view.y, 3.0)) * _ReflectionStrength;
    }
    color.rgb = mix(body, sky, mirror);
    if (_LightPlaces[0].w == 0.0 && _ZelkSuUcuz < 0.5) {
        float glint = pow(clamp(dot(up, _LightPlaces[0].xyz), 0.0, 1.0), 220.0);
        color.rgb += sqrt(_LightColors[0].rgb) * glint * _SpecIntensity;
    }

    float cover = 1.0 - exp(-depth / _Clearness * 2.2);
    float foam = smoothstep(0.3, 0.0, depth + (one.x + two.y - 1.0) * 0.5 + 0.06 * sin(_Time.x * 0.9 + at.x * 0.4));
    color.rgb = mix(color.rgb, _FoamColor.rgb * sqrt(_AmbientSky.rgb + _LightColors[0].rgb * 0.5), foam * 0.55);
    color.a = clamp(max(cover, mirror) + foam * 0.3, 0.0, 1.0) * smoothstep(0.0, 0.06, depth);
    color.rgb = withWeather(withFog(color.rgb, place), place);
}
