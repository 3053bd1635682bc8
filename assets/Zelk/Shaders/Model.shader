// Materials as they come with models, under the names of their files.
shader "ZELK/Model"
tag RenderType Opaque

texture baseColorTexture white
color baseColorFactor 1 1 1 1
float metallicFactor 0
float roughnessFactor 1
texture normalTexture normal
float normalTexture_scale 1
texture emissiveTexture white
color emissiveFactor 0 0 0 1
float alphaCutoff 0.5

float _Surface 0
float _SrcBlend 1
float _DstBlend 0
float _AlphaSrcBlend 1
float _AlphaDstBlend 0
float _ZWrite 1
float _Cull 2
float _AlphaToMask 0

keyword _NORMALMAP
keyword _EMISSION
keyword _ALPHATEST_ON
keyword _UNLIT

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
    uv = aUv * baseColorTexture_ST.xy + baseColorTexture_ST.zw;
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
    vec4 base = texture(baseColorTexture, uv) * baseColorFactor * tint;
#ifdef _ALPHATEST_ON
    if (base.a < alphaCutoff)
        discard;
#endif
#ifdef _UNLIT
    color.rgb = base.rgb;
#else
    Surface s;
    s.albedo = base.rgb;
    s.normal = normalize(gl_FrontFacing ? normal : -normal);
#ifdef _NORMALMAP
    s.normal = bumped(s.normal, tangent, texture(normalTexture, uv).xyz, normalTexture_scale);
#endif
    s.metallic = metallicFactor;
    s.smoothness = 1.0 - roughnessFactor;
    s.emission = vec3(0.0);
#ifdef _EMISSION
    s.emission = texture(emissiveTexture, uv).rgb * emissiveFactor.rgb;
#endif
    color.rgb = litColor(s, place);
#endif
    color = vec4(withFog(color.rgb, place), base.a);
}
