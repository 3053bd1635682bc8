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

// What is lighter in the picture stands out. Far away that would only glitter.
vec3 embossed(vec3 plain, float height, float strength)
{
    vec3 across = dFdx(place), up = dFdy(place), a = cross(up, plain), b = cross(plain, across);
    float area = dot(across, a);
    vec3 slope = (a * dFdx(height) + b * dFdy(height)) * sign(area) / max(abs(area), 1e-9) * 0.03;
    slope /= 1.0 + length(slope);
    return normalize(plain - slope * strength * clamp(1.4 - length(place) / 35.0, 0.0, 1.0));
}

void main()
{
    vec4 picture = texture(_BaseMap, uv), base = picture * _BaseColor * tint;
    float light = dot(picture.rgb, vec3(0.299, 0.587, 0.114));
    Surface s;
    s.albedo = base.rgb;
    s.normal = normalize(normal);
    vec3 toCamera = -normalize(place);
    float outline = 1.0 - abs(dot(s.normal, toCamera));
#ifdef _ALPHATEST_ON
    float cover = (base.a - _Cutoff) / max(fwidth(base.a), 0.0001) + 0.5;
    if (cover < (_ZelkA2C * _AlphaToMask > 0.5 ? 0.01 : 0.5))
        discard;
    if (_AlphaToMask > 0.5)
        base.a = _ZelkA2C > 0.5 ? min(cover, 1.0) : 1.0;
#else
    if (!gl_FrontFacing)    // not of leaves, whose normals are those of the whole crown
        s.normal = -s.normal;
#endif
#ifdef _NORMALMAP
    s.normal = bumped(s.normal, tangent, texture(_BumpMap, uv).xyz, _BumpScale);
#else
    if (_ZelkOtoNormal > 0.0)
        s.normal = embossed(s.normal, light, _ZelkOtoNormal * _OtoNormalCarpan * (1.0 - 0.75 * _Karakter));
#endif
    s.metallic = _Metallic;
    s.smoothness = max(_Smoothness, _ZelkOtoParlak * (0.4 + light) * _OtoNormalCarpan);
#ifdef _EMISSION
    s.emission = texture(_EmissionMap, uv).rgb * _EmissionColor.rgb * tint.rgb;
    s.emission *= mix(1.0, smoothstep(0.15, 0.55, light) * _IsimaPayi, _IsimaMaske);
#else
    s.emission = vec3(0.0);
    if (_ZelkGece * _GeceIsigi.r > 0.0)
        s.emission = texture(_EmissionMap, uv).rgb * _GeceIsigi.rgb;
#endif
    vec3 lit = litColor(s, place);
    float rim = outline * outline * outline * mix(_ZelkRimOrtam, _ZelkRim, _Karakter);
    float fill = _ZelkKarakterDolgu * _Birim * (1.0 - outline);
    color.rgb = sqrt(lit * lit + (0.25 + s.albedo) * _AmbientSky.rgb * rim * 1.5 + s.albedo * s.albedo * fill);
    if (_ZelkTFactorOn > 0.5)
        color.rgb *= _ZelkTFactor.rgb;
    color = vec4(withFog(color.rgb, place), base.a);
}
