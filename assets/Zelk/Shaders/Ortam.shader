// The client's own lit surface: people, buildings, plants.
shader "ZELK/Ortam"
tag RenderType Opaque

texture _BaseMap white
color _BaseColor 1 1 1 1
float _Metallic 0
float _Smoothness 0.3
texture _BumpMap normal
float _BumpScale 1
texture _EmissionMap white
color _EmissionColor 0 0 0 1
float _Cutoff 0.5
float _ZelkTFactorOn 0
color _ZelkTFactor 1 1 1 1

float _Surface 0
float _SrcBlend 1
float _DstBlend 0
float _AlphaSrcBlend 1
float _AlphaDstBlend 0
float _ZWrite 1
float _Cull 2
float _AlphaClip 0
float _AlphaToMask 0

// Of the tier: relief and shine out of the picture, light along the outline, and light from the viewer on people.
float _ZelkOtoNormal 0
float _ZelkOtoParlak 0
float _ZelkRim 0
float _ZelkRimOrtam 0
float _ZelkKarakterDolgu 0
float _ZelkA2C 0
float _ZelkTurevKorumaYok 0    // 1 takes the guard off the relief, to show that a check of edges sees their dark fringe

// With _ZELK_ZEMIN: a ground set, as in ZELK/Arazi.
float _ZelkZVar 0
texture _ZelkZNormal normal
texture _ZelkZMaske white
float _ZelkZNormalGuc 1
float _ZelkZDerinlikCarpan 1
float _ZelkZemin 0
float _ZelkZParallax 0
float _ZelkZDerinlik 0
float _ZelkZAdim 0
texture _ZelkZDetayNormal normal
float _ZelkZDetay 0
float _ZelkZDetayOlcek 1.7
float _ZelkZDetayMesafe 14

vector _Kabuk 0 0 0 0    // with _YAPRAK: the corners of that part of the picture which is bark
float _GolgeUzagi 0      // with _YAPRAK: metres towards the sun at which leaves look for their shadow, past their own crown
float _Karakter 0
float _Birim 0
float _OtoNormalCarpan 1
float _IsimaMaske 0       // 1: a lantern at night, which shines where its picture is light
float _IsimaPayi 1        // of that; less for its post and frame
float _ZelkGece 0
color _GeceIsigi 0 0 0 1  // what its emission map gives at night: windows

keyword _NORMALMAP
keyword _EMISSION
keyword _ALPHATEST_ON
keyword _ZELK_ZEMIN
keyword _YAPRAK    // leaves: they stir in the wind, and the sun shines through them

pass Forward
blend _SrcBlend _DstBlend _AlphaSrcBlend _AlphaDstBlend
write _ZWrite
cull _Cull
alphaToMask _AlphaToMask

vertex
varying vec3 place;
varying vec3 normal;
varying vec4 tangent;
varying vec2 uv;
varying vec4 tint;
void main()
{
    place = fromCamera();
    normal = worldNormal();
#ifdef _YAPRAK
    vec3 at = worldPosition(place);
    float bough = clamp(length(aPosition.xz) * 0.5 - 0.2, 0.0, 1.0);
    place += sin(_Time.x * vec3(1.3, 2.1, 1.1) + at.zxy * 0.9 + at.yzx * 0.5) * vec3(0.05, 0.03, 0.05) * bough;
#endif
#ifdef _NORMALMAP
    tangent = worldTangent();
#else
    tangent = vec4(0.0);
#endif
    uv = aUv * _BaseMap_ST.xy + _BaseMap_ST.zw;
    tint = aColor;
    gl_Position = clipPosition(place);
}

fragment
include Lighting
include Fog
varying vec3 place;
varying vec3 normal;
varying vec4 tangent;
varying vec2 uv;
varying vec4 tint;

// How a value grows along the surface, per unit.
vec3 slopeOf(float value, vec3 plain)
{
    vec3 across = dFdx(place), up = dFdy(place), a = cross(up, plain), b = cross(plain, across);
    float area = dot(across, a);
    return (a * dFdx(value) + b * dFdy(value)) * sign(area) / max(abs(area), 1e-9);
}

// What is lighter in the picture stands out, and its flanks get less light. Far away that would only glitter.
// Where a picture is cut out its height ends in a cliff, and the derivatives are as steep as a pixel is small: the guard
// leaves that step out and limits what remains, or every such edge would have a dark fringe.
void emboss(inout Surface s, float height, float cover, float strength)
{
    bool guarded = _ZelkTurevKorumaYok < 0.5;
    vec3 slope = slopeOf(guarded ? height : height + 40.0 * cover, s.normal) * 0.03;
    if (guarded)
        slope /= 1.0 + length(slope);
    slope *= strength * clamp(1.4 - length(place) / 35.0, 0.0, 1.0);
    s.normal = normalize(s.normal - slope);
    s.albedo /= 1.0 + 0.2 * dot(slope, slope);
}

#ifdef _ZELK_ZEMIN
include Parallax
float maskLevel = 0.0;
float heightBeside(vec2 shift) { return textureLod(_ZelkZMaske, uv + shift, maskLevel).b; }
#endif

void main()
{
    vec2 at = uv;
#ifdef _ZELK_ZEMIN
    vec3 flat_ = normalize(normal), alongU = slopeOf(uv.x, flat_), alongV = slopeOf(uv.y, flat_);
    float hasSet = _ZelkZVar * _ZelkZemin, close = clamp(1.0 - length(place) / max(_ZelkZDetayMesafe, 0.1), 0.0, 1.0) * hasSet;
    maskLevel = 0.5 * log2(max(length(dFdx(uv)) * length(dFdy(uv)), 1e-12)) + log2(float(textureSize(_ZelkZMaske, 0).x));
    if (_ZelkZParallax > 0.5 && close > 0.0) {
        vec3 way = normalize(place);
        float depth = _ZelkZDerinlik * _ZelkZDerinlikCarpan * min(close * 3.0, 1.0) / (abs(dot(way, flat_)) + 0.25);
        vec2 deepest = clamp(vec2(dot(way, alongU), dot(way, alongV)) * depth, -0.1, 0.1);
        at += parallaxShift(deepest, _ZelkZParallax > 1.5 ? _ZelkZAdim : 0.0);
    }
#endif
    vec4 picture = texture(_BaseMap, at), base = picture * _BaseColor * tint;
    float light = dot(picture.rgb, vec3(0.299, 0.587, 0.114));
    Surface s;
    s.albedo = base.rgb;
    s.normal = normalize(normal);
    vec3 toCamera = -normalize(place);
    float outline = 1.0 - abs(dot(s.normal, toCamera));
#ifdef _ALPHATEST_ON
#ifdef _YAPRAK
    // Seen from their edge, the cards that bear the leaves would show as streaks.
    float bark = float(all(greaterThan(uv, _Kabuk.xy)) && all(lessThan(uv, _Kabuk.zw)));
    base.a *= smoothstep(0.05, 0.3, abs(dot(normalize(cross(dFdx(place), dFdy(place))), toCamera)) + bark);
#endif
    float cover = (base.a - _Cutoff) / max(fwidth(base.a), 0.0001) + 0.5;
    if (_AlphaToMask > 0.5)
        base.a = _ZelkA2C > 0.5 ? min(cover, 1.0) : 1.0;
#else
    float cover = 1.0;
    if (!gl_FrontFacing)    // not of leaves, whose normals are those of the whole crown
        s.normal = -s.normal;
#endif
#ifdef _NORMALMAP
    s.normal = bumped(s.normal, tangent, texture(_BumpMap, at).xyz, _BumpScale);
#elif !defined(PLAIN_LIGHT)
    if (_ZelkOtoNormal > 0.0)
        emboss(s, light, clamp(cover * 0.25, 0.0, 1.0), _ZelkOtoNormal * _OtoNormalCarpan * (1.0 - 0.75 * _Karakter));
#endif
    s.metallic = _Metallic;
    s.smoothness = max(_Smoothness, _ZelkOtoParlak * (0.4 + light) * min(_OtoNormalCarpan, 1.0));
#ifdef _ZELK_ZEMIN
    vec4 mask = texture(_ZelkZMaske, at);
    vec2 bump = (texture(_ZelkZNormal, at).xy * 2.0 - 1.0) * _ZelkZNormalGuc * hasSet
                + (texture(_ZelkZDetayNormal, (place + _CameraPosition.xyz).xz * _ZelkZDetayOlcek).xy * 2.0 - 1.0) * _ZelkZDetay * close;
    s.normal = normalize(s.normal + alongU / max(length(alongU), 1e-6) * bump.x + alongV / max(length(alongV), 1e-6) * bump.y);
    s.albedo *= mix(1.0, 0.6 + 0.4 * mask.g, hasSet);
    s.metallic = mix(s.metallic, mask.r, hasSet);
    s.smoothness = mix(s.smoothness, mask.a, hasSet);
#endif
#ifdef _ALPHATEST_ON
    if (cover < (_ZelkA2C * _AlphaToMask > 0.5 ? 0.01 : 0.5))    // not before the derivatives are taken
        discard;
#endif
#ifdef _EMISSION
    s.emission = texture(_EmissionMap, uv).rgb * _EmissionColor.rgb * tint.rgb;
    s.emission *= mix(1.0, smoothstep(0.15, 0.55, light) * _IsimaPayi, _IsimaMaske);
#else
    s.emission = vec3(0.0);
    if (_ZelkGece * _GeceIsigi.r > 0.0)
        s.emission = texture(_EmissionMap, uv).rgb * _GeceIsigi.rgb * tint.rgb;
#endif
    vec3 shaded = place;
#if defined(_YAPRAK) && defined(_ALPHATEST_ON)
    if (_LightPlaces[0].w == 0.0)
        shaded += _LightPlaces[0].xyz * (_GolgeUzagi * (1.0 - bark));
#endif
    vec3 lit = litColor(s, shaded);
#ifdef _YAPRAK
    if (_LightPlaces[0].w == 0.0) {
        float through = 0.05 + 0.3 * pow(max(-dot(toCamera, _LightPlaces[0].xyz), 0.0), 3.0);
        lit = sqrt(lit * lit + s.albedo * s.albedo * s.albedo * _LightColors[0].rgb * through);
    }
#endif
    float rim = outline * outline * outline * mix(_ZelkRimOrtam, _ZelkRim, _Karakter);
    float fill = _ZelkKarakterDolgu * _Birim * (1.0 - outline);
    color.rgb = sqrt(lit * lit + (0.25 + s.albedo) * _AmbientSky.rgb * rim * 1.5 + s.albedo * s.albedo * fill);
    if (_ZelkTFactorOn > 0.5)
        color.rgb *= _ZelkTFactor.rgb;
    color = vec4(withFog(color.rgb, place), base.a);
}
