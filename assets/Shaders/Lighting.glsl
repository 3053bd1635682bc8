// The light that reaches a surface, summed up in linear values. Colours go in and come out as displayed.

struct Surface {
    vec3 albedo;
    vec3 normal;
    float metallic;
    float smoothness;
    vec3 emission;
};

// The normal that a picture of them gives. What it holds is as displayed: 0.5 is none.
vec3 bumped(vec3 normal, vec4 tangent, vec3 picture, float scale)
{
    vec3 bump = picture * 2.0 - 1.0;
    bump.xy *= scale;
    vec3 side = normalize(tangent.xyz), up = cross(normal, side) * tangent.w;
    return normalize(side * bump.x + up * bump.y + normal * max(bump.z, 0.05));
}

#ifdef SHADOW_SAMPLES
float sunlight(vec3 normal, vec3 fromCamera)
{
#ifdef SHADOW_CASCADES
    // The finest cascade that holds the place. Near its rim a share of the pixels takes the next, which hides the seam.
    vec3 place = (_ShadowMatrix * vec4(fromCamera, 1.0)).xyz;
    float rim = 0.48 - 0.04 * fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.06711, 0.00584)))), number = 0.0;
    vec4 cascade = _ShadowCascades[0];
    for (int i = 1; i < 4; i++) {
        vec2 off = abs(place.xy * _ShadowCascades[i].z + _ShadowCascades[i].xy - 0.5);
        if (max(off.x, off.y) < rim)
            cascade = _ShadowCascades[i], number = float(i);
    }
    place += (mat3(_ShadowMatrix) * normal * _ShadowLook.y - vec3(0.0, 0.0, _ShadowLook.w)) / cascade.z;
    place.xy = clamp(place.xy * cascade.z + cascade.xy, 0.002, 0.998);
    place = vec3((place.x + number) * cascade.w, place.y, place.z - 2.0 / 65535.0);    // a fine texel is less than a step of depth
#else
    vec3 place = (_ShadowMatrix * vec4(fromCamera + normal * _ShadowLook.y, 1.0)).xyz - vec3(0.0, 0.0, _ShadowLook.w);
#endif
#if SHADOW_SAMPLES > 1
    vec2 texel = 0.75 / vec2(textureSize(_ShadowMap, 0));
    float lit = 0.25 * (texture(_ShadowMap, vec3(place.xy + texel * vec2(-1.0, -0.4), place.z))
                        + texture(_ShadowMap, vec3(place.xy + texel * vec2(0.4, -1.0), place.z))
                        + texture(_ShadowMap, vec3(place.xy + texel * vec2(1.0, 0.4), place.z))
                        + texture(_ShadowMap, vec3(place.xy + texel * vec2(-0.4, 1.0), place.z)));
#else
    float lit = texture(_ShadowMap, place);
#endif
    float faded = clamp(length(fromCamera) / _ShadowLook.z * 5.0 - 4.0, 0.0, 1.0);    // over the last fifth
    return mix(1.0, lit, _ShadowLook.x * (1.0 - faded));
}
#endif

vec3 ambient(vec3 normal)
{
    return mix(_AmbientEquator.rgb, normal.y > 0.0 ? _AmbientSky.rgb : _AmbientGround.rgb, abs(normal.y));
}

// How much of a light falls on the surface, and from where.
float falling(vec4 place, vec3 normal, vec3 fromCamera, out vec3 toLight)
{
    toLight = place.xyz - (place.w > 0.0 ? fromCamera : vec3(0.0));
    float squared = max(dot(toLight, toLight), 0.01), share = squared * place.w * place.w;
    float window = max(1.0 - share * share, 0.0), inverse = inversesqrt(squared);
    toLight *= inverse;
    return window * window * inverse * inverse * max(dot(normal, toLight), 0.0);
}

#ifdef PLAIN_LIGHT
// Only the view's first lights, each at its own place in the list: looking them up by number is what software does worst.
#define LIGHT(i) ((_lights[i >> 2] >> uint((i & 3) * 8) & 255u) == 0u ? 0.0 : falling(_LightPlaces[i], s.normal, fromCamera, toLight)) * _LightColors[i].rgb
vec3 litColor(Surface s, vec3 fromCamera)
{
    vec3 toLight, light = LIGHT(0);
#ifdef SHADOW_SAMPLES
    light *= (_lights.x & 128u) == 0u ? sunlight(s.normal, fromCamera) : 1.0;
#endif
#ifndef ONE_LIGHT
    light += LIGHT(1) + LIGHT(2) + LIGHT(3) + LIGHT(4);
#endif
    light += ambient(s.normal);
    return sqrt(s.albedo * s.albedo * (1.0 - 0.4 * s.metallic) * light + s.emission * s.emission);
}
#else
vec3 litColor(Surface s, vec3 fromCamera)
{
    vec3 albedo = s.albedo * s.albedo;
    vec3 diffuse = albedo * (1.0 - s.metallic);
    vec3 mirror = mix(vec3(0.04), albedo, s.metallic);
    float rough = max((1.0 - s.smoothness) * (1.0 - s.smoothness), 0.002);
    vec3 toCamera = _CameraPosition.w > 0.5 ? -_CameraForward.xyz : -normalize(fromCamera);

    float sun = 1.0;
#ifdef SHADOW_SAMPLES
    sun = sunlight(s.normal, fromCamera);
#endif

    vec3 around = ambient(reflect(-toCamera, s.normal));
    vec3 sum = diffuse * ambient(s.normal) + mirror * around * s.smoothness;
    for (int i = 0; i < 16; i++) {
        uint entry = _lights[i >> 2] >> uint((i & 3) * 8) & 255u;
        if (entry == 0u)
            break;
        int number = int(entry & 127u) - 1;
        vec4 place = _LightPlaces[number];
        vec4 light = _LightColors[number];
        vec3 toLight;
        float strength = falling(place, s.normal, fromCamera, toLight);
        if (strength <= 0.0)
            continue;
        if (light.w > 0.5 && entry < 128u)
            strength *= sun;

        vec3 between = normalize(toLight + toCamera);
        float facing = clamp(dot(s.normal, between), 0.0, 1.0);
        float grazing = clamp(dot(toLight, between), 0.0, 1.0);
        float spread = facing * facing * (rough * rough - 1.0) + 1.00001;
        float shine = rough * rough / (spread * spread * max(0.1, grazing * grazing) * (rough * 4.0 + 2.0));
        sum += (diffuse + mirror * min(shine, 50.0)) * light.rgb * strength;
    }
    return sqrt(sum + s.emission * s.emission);
}
#endif
