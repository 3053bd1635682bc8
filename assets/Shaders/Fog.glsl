// Air between the camera and what it sees.
vec3 withFog(vec3 color, vec3 fromCamera)
{
    float distance = length(fromCamera), clear;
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
