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
float _WaveSize 9
float _Clearness 1.6        // metres until the ground is gone

texture _TerrainShape black
vector _TerrainCorner 0 0 0 0
vector _TerrainSize 1 1 1 0    // w: corners along a side; 0: there is no terrain
// For phones: one wave instead of two, and no glints.
float _ZelkSuUcuz 0

pass Forward
blend SrcAlpha OneMinusSrcAlpha One OneMinusSrcAlpha
write Off

vertex
varying vec3 place;
void main()
{
    place = fromCamera();
    gl_Position = clipPosition(place);
}

fragment
include Lighting
include Fog
include Terrain
varying vec3 place;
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
    vec3 up = reflect(-view, normal);
    vec3 sky = mix(_FogColor.w > 0.5 ? _FogColor.rgb : _SkyColor.rgb, _SkyColor.rgb, clamp(up.y * 2.5, 0.0, 1.0));
    color.rgb = mix(body, sky, mirror);
    if (_LightPlaces[0].w == 0.0 && _ZelkSuUcuz < 0.5) {
        float glint = pow(clamp(dot(up, _LightPlaces[0].xyz), 0.0, 1.0), 220.0);
        color.rgb += sqrt(_LightColors[0].rgb) * glint * _SpecIntensity;
    }

    float cover = 1.0 - exp(-depth / _Clearness * 2.2);
    float foam = smoothstep(0.3, 0.0, depth + (one.x + two.y - 1.0) * 0.5 + 0.06 * sin(_Time.x * 0.9 + at.x * 0.4));
    color.rgb = mix(color.rgb, _FoamColor.rgb * sqrt(_AmbientSky.rgb + _LightColors[0].rgb * 0.5), foam * 0.55);
    color.a = clamp(max(cover, mirror) + foam * 0.3, 0.0, 1.0) * smoothstep(0.0, 0.06, depth);
    color.rgb = withFog(color.rgb, place);
}
