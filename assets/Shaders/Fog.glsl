// Mist that lies low: thick in dales, thin on hills, bright towards the sun.
vec3 withMist(vec3 color, vec3 fromCamera)
{
    float distance = length(fromCamera), beyond = max(distance - _HeightFogLook.w, 0.0);
    vec3 way = fromCamera / max(distance, 0.001);
    float thinning = _HeightFogLook.y, rise = way.y * beyond * thinning;
    float here = exp(clamp(-thinning * (_CameraPosition.y + way.y * min(distance, _HeightFogLook.w) - _HeightFogLook.z), -20.0, 4.0));
    float along = abs(rise) > 0.001 ? (1.0 - exp(-clamp(rise, -8.0, 40.0))) / rise : 1.0;    // of the density here
    float cover = min(1.0 - exp(-_HeightFogLook.x * beyond * here * along), _HeightFogColor.w);
    float sun = _LightPlaces[0].w == 0.0 ? pow(clamp(dot(way, _LightPlaces[0].xyz), 0.0, 1.0), max(_HeightFogSun.w, 1.0)) : 0.0;
    return mix(color, _HeightFogColor.rgb + _HeightFogSun.rgb * sun * (1.0 - _HeightFogColor.rgb), cover);
}

// Air between the camera and what it sees.
vec3 withFog(vec3 color, vec3 fromCamera)
{
    float distance = length(fromCamera), clear;
#ifndef PLAIN_LIGHT
    if (_HeightFogColor.w > 0.0)
        color = withMist(color, fromCamera);
#endif
    if (_FogColor.w < 0.5)
        return color;
    if (_FogColor.w < 1.5)
        clear = 1.0 - clamp((distance - _FogRange.x) * _FogRange.y, 0.0, 1.0);
    else {
        float thick = distance * _FogRange.z;
        clear = exp(_FogColor.w < 2.5 ? -thick : -thick * thick);
    }
    return mix(_FogColor.rgb, color, clear);
}
