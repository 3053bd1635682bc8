// The vertices of ZELK/Detay, for its picture and its shadow.
void main()
{
    place = fromCamera();
    vec3 own = worldDirection(aPosition), root = place - own, at = worldPosition(root);
    float away = length(at.xz - _DetailReach.xz) / _DetailReach.w;

    // Its turn is as good as a die, and unlike its place it is exact wherever the camera stands.
    float die = fract(abs(worldDirection(vec3(1.0, 0.0, 0.0)).x) * 97.0);
    float bed = sin(at.x * 0.23 + 2.0 * sin(at.z * 0.11)) * sin(at.z * 0.19 + 1.0);
    float picture = die < 0.02 + 0.3 * smoothstep(0.55, 1.0, abs(bed)) ? 1.0 + floor(die * 12.0) + step(0.0, bed) : 0.0;
    uv = vec2((aUv.x + mod(picture, _Pictures)) / _Pictures, aUv.y * 0.98);

    // Far away few stand for many, so they are wider; at the very end they sink into the ground.
    own.xz *= 1.0 + smoothstep(0.2, 0.8, away);
    own.y *= 1.0 - smoothstep(0.75, 1.0, away);
    float gust = sin(_Time.x * 1.1 + at.x * 0.21 + at.z * 0.13 + 1.5 * sin(at.z * 0.17));
    vec2 wind = vec2(gust + 0.4 * sin(_Time.x * 2.9 + at.z * 2.0), 0.5 * sin(_Time.x * 1.7 + at.x * 1.4));
    place = root + own;
    place.xz += wind * _Sway * aUv.y * aUv.y;

    float dry = 0.5 + 0.25 * (sin(at.x * _NoiseSpread + 1.7 * sin(at.z * _NoiseSpread * 0.6)) + sin(at.z * _NoiseSpread * 1.3));
    float sunburnt = smoothstep(-0.2, 0.9, sin(at.x * 0.09 - 1.5 * sin(at.z * 0.13)) * sin(at.z * 0.08 + 2.0) + fract(die * 7.0) * 0.4);
    tint = mix(_HealthyColor.rgb, _DryColor.rgb, dry) * _BaseColor.rgb * aColor.rgb * (1.0 + 0.05 * gust * aUv.y)
           * mix(vec3(0.94, 0.98, 1.04), vec3(1.22, 1.04, 1.0), sunburnt);
    gl_Position = clipPosition(place);
}
