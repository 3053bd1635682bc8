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

// Read back; nothing looks at them yet.
float _Karakter 0
float _Birim 0
float _OtoNormalCarpan 1
texture _IsimaMaske white

keyword _NORMALMAP
keyword _EMISSION
keyword _ALPHATEST_ON

pass Forward
blend _SrcBlend _DstBlend _AlphaSrcBlend _AlphaDstBlend
write _ZWrite
cull _Cull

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
void main()
{
    vec4 base = texture(_BaseMap, uv) * _BaseColor * tint;
#ifdef _ALPHATEST_ON
    if (base.a < _Cutoff)
        discard;
#endif
    Surface s;
    s.albedo = base.rgb;
    s.normal = normalize(normal);
#ifdef _NORMALMAP
    s.normal = bumped(s.normal, tangent, texture(_BumpMap, uv).xyz, _BumpScale);
#endif
    s.metallic = _Metallic;
    s.smoothness = _Smoothness;
#ifdef _EMISSION
    s.emission = texture(_EmissionMap, uv).rgb * _EmissionColor.rgb * tint.rgb;
#else
    s.emission = vec3(0.0);
#endif
    color.rgb = litColor(s, place);
    if (_ZelkTFactorOn > 0.5)
        color.rgb *= _ZelkTFactor.rgb;
    color = vec4(withFog(color.rgb, place), base.a);
}
