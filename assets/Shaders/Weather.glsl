// The air of the weather. Needs its values.

vec3 toSun() { return _LightPlaces[0].w == 0.0 ? _LightPlaces[0].xyz : vec3(0.0); }    // or to the moon

vec3 skyGradient(vec3 way)
{
    vec3 sky = mix(_WeatherHorizon.rgb, _WeatherZenith.rgb * vec3(0.8, 0.9, 1.0), 1.0 - exp(-max(way.y, 0.0) * 4.2));
    return mix(sky, _WeatherGround.rgb, smoothstep(0.05, 0.5, -way.y));
}

vec4 fogAt(float distance)
{
    vec4 ends = _WeatherFogStarts, starts = vec4(_WeatherFogCeiling.w, ends.xyz);
    vec4 share = clamp((distance - starts) / max(ends - starts, 0.001), 0.0, 1.0);
    return mix(mix(mix(mix(_WeatherFog0, _WeatherFog1, share.x), _WeatherFog2, share.y), _WeatherFog3, share.z), _WeatherFog4, share.w);
}

vec4 fogTone(vec3 way) { return mix(_WeatherFarSide, _WeatherSunSide, dot(way, toSun()) * 0.5 + 0.5); }

// Air shines around the light.
vec3 flared(vec3 air, vec3 way)
{
    float near = max(dot(way, toSun()), 0.0);
    float flare = (0.22 * pow(near, 6.0) + 0.3 * pow(near, 50.0)) * (1.0 - 0.93 * _WeatherLook.x);
    return mix(air, _WeatherFlare.rgb * 1.12, flare);
}

// How much the far fog hides, and how much the low one.
vec2 fogCover(vec3 place)
{
    float distance = length(place), height = _CameraPosition.y + place.y;
    float below = 1.0 - smoothstep(-0.5, 0.5, (height - _WeatherFogCeiling.y) / max(_WeatherFogCeiling.z, 0.001));
    float far = fogAt(distance).a * _WeatherFogCeiling.x * below * fogTone(place / max(distance, 0.001)).a;
    float rise = clamp(place.y * _WeatherMist.y, -8.0, 40.0);
    float here = exp(clamp((_WeatherMist.z - _CameraPosition.y) * _WeatherMist.y, -20.0, 4.0));
    float along = abs(rise) > 0.001 ? (1.0 - exp(-rise)) / rise : 1.0;
    return vec2(clamp(far, 0.0, 1.0), 1.0 - exp(-_WeatherMist.x * distance * here * along));
}

float fogAmount(vec3 place)
{
    vec2 clear = 1.0 - fogCover(place);
    return 1.0 - clear.x * clear.y;
}

vec3 fogColor(vec3 place)
{
    vec3 way = normalize(place);
    vec2 cover = fogCover(place);
    return flared(mix(_WeatherMistColor.rgb, fogAt(length(place)).rgb, cover.x) * fogTone(way).rgb, way);
}

vec3 horizonFog(vec3 way) { return flared(_WeatherFog4.rgb * fogTone(way).rgb, way); }

// For what is drawn after the weather's own fog.
vec3 withWeather(vec3 color, vec3 place) { return _WeatherOn > 0.5 ? mix(color, fogColor(place), fogAmount(place)) : color; }
