// What "_CameraDepthTexture" tells. Distances count along the camera's axis.

float depthAt(vec2 at) { return textureLod(_CameraDepthTexture, at, 0.0).r; }    // 1: the sky

float distanceOf(float depth)
{
    float slope = (_ViewProjection * vec4(_CameraForward.xyz, 0.0)).z, offset = _ViewProjection[3].z, z = depth * 2.0 - 1.0;
    return _CameraPosition.w > 0.5 ? (z - offset) / slope : offset / (z - slope);
}

vec3 farAt(vec2 at) { return _FarMiddle.xyz + (at.x * 2.0 - 1.0) * _FarRight.xyz + (at.y * 2.0 - 1.0) * _FarUp.xyz; }

vec3 placeAt(vec2 at, float distance)    // from the camera
{
    vec3 far = farAt(at);
    float whole = dot(far, _CameraForward.xyz);
    return _CameraPosition.w > 0.5 ? far + _CameraForward.xyz * (distance - whole) : far * (distance / whole);
}

vec2 screenOf(vec3 place)
{
    vec4 clip = _ViewProjection * vec4(place, 1.0);
    return clip.xy / max(clip.w, 0.001) * 0.5 + 0.5;
}

float dither() { return fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.06711, 0.00584)))); }
